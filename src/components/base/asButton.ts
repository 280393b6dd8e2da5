/** For a row or card that is tapped as a whole: `kit/keys.ts` lets keys press it as they do a button. */
export const asButton = { role: 'button', tabindex: 0 }
