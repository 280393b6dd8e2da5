type Load<Part> = () => Promise<Part>
type Rescue = <Part>(load: Load<Part>, error: unknown) => Promise<Part>

let rescue: Rescue = (_load, error) => Promise.reject(error)
/** The app says here what becomes of a part that couldn't be had, though somebody needs it. */
export const rescueBy = (how: Rescue) => void (rescue = how)

/** A part of the app that somebody waits for. What is only read ahead is loaded without this, and fails in silence. */
export const needed = <Part>(load: Load<Part>) => load().catch(error => rescue(load, error))

/** Loads with the first call. After a failure the next one tries again. */
export function once<Part>(load: Load<Part>): Load<Part> {
  let loading: Promise<Part> | undefined
  return () =>
    (loading ??= load().catch(error => {
      loading = undefined
      throw error
    }))
}

/** For whatever has to be made ready as well, such as an editor. Its user is told by `showFailure`, and taps again. */
export const late = <Part>(load: Load<Part>) => once(() => needed(load))
