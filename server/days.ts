const DAY = 86_400_000
const CHINA = 8 * 3_600_000

/** The team works by China's clock, wherever its server stands. Midnight that begins today, or a day further on. */
export const midnight = (days = 0) => (Math.floor((Date.now() + CHINA) / DAY) + days) * DAY - CHINA
