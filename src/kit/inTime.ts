/** Some browsers' storage never answers: after an update, with a full disk, or while another tab holds it. */
const LONGEST_MS = 3000

/** What a device keeps, or a rejection when it doesn't say so soon. Whoever waits goes on without it. */
export function inTime<Kept>(kept: Promise<Kept>): Promise<Kept> {
  let timer: ReturnType<typeof setTimeout>
  const late = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new Error('The storage doesn’t answer')), LONGEST_MS)
  })
  return Promise.race([kept, late]).finally(() => clearTimeout(timer))
}
