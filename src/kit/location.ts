export interface Position {
  longitude: number
  latitude: number
  /** what the place is called */
  name: string
}

/** Why there is no position. What was refused, only the user can allow, in the settings of the browser or the phone. */
export class NoPosition extends Error {
  constructor(readonly isRefused: boolean) {
    super(isRefused ? '没有位置权限' : '暂时无法确定位置')
  }
}

/** Indoors the first answer of the satellites takes a while. */
const LONGEST = 15_000

/** The device's own sense of where it is. Nobody is asked for the place's name, so its coordinates stand for it. */
export const locator = {
  locate: (): Promise<Position> =>
    new Promise((found, failed) =>
      navigator.geolocation.getCurrentPosition(
        ({ coords: { longitude, latitude } }) =>
          found({ longitude, latitude, name: `${latitude.toFixed(5)}, ${longitude.toFixed(5)}` }),
        error => failed(new NoPosition(error.code === error.PERMISSION_DENIED)),
        { enableHighAccuracy: true, timeout: LONGEST },
      ),
    ),
}
