export const DAY = 86_400_000
const CHINA = 8 * 3_600_000

/** The team works by China's clock, wherever its server stands. Midnight that begins today, or a day further on. */
export const midnight = (days = 0) => (Math.floor((Date.now() + CHINA) / DAY) + days) * DAY - CHINA

/** "2026-11-18" */
export const dayOf = (time: number) => new Date(time + CHINA).toISOString().slice(0, 10)
export const startOfDay = (day: string) => Date.parse(`${day}T00:00:00Z`) - CHINA
/** Where a time stands in its day. */
export const clockOf = (time: number) => (((time + CHINA) % DAY) + DAY) % DAY
