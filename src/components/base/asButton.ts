/**
 * For a row or card that is tapped as a whole: `kit/keys.ts` lets keys press it as they do a button. One that holds
 * buttons or switches has it on its name instead, since screen readers find nothing inside a button.
 */
export const asButton = { role: 'button', tabindex: 0 }
