/** Starts the app anew, as if it had been closed and opened again. */
export const restart = () => location.reload()
