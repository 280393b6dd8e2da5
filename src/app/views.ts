/** Pages, dialogs and cards are found by their place; each is loaded when it is first shown. */
export const views = import.meta.glob('/src/pages/apps/**/{pages,dialogs,cards}/**/*.vue')
