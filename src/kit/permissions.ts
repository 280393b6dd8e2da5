import { phoneSystem } from './phone'

/** What a web view can be asked about. For everything else the system asks the user when it is first used. */
export type Guarded = 'camera' | 'microphone' | 'geolocation'

const use: Record<Guarded, () => Promise<unknown>> = {
  camera: () => listen({ video: true }),
  microphone: () => listen({ audio: true }),
  geolocation: () =>
    new Promise((found, refused) =>
      navigator.geolocation.getCurrentPosition(found, error =>
        error.code === error.PERMISSION_DENIED ? refused(error) : found(null),
      ),
    ),
}

async function listen(to: MediaStreamConstraints) {
  const stream = await navigator.mediaDevices.getUserMedia(to)
  stream.getTracks().forEach(track => track.stop())
}

export const permissions = {
  system: phoneSystem,
  /** "prompt": the user hasn't been asked yet. */
  async state(of?: Guarded): Promise<PermissionState> {
    if (!of) return 'granted'
    const status = await navigator.permissions?.query({ name: of }).catch(() => null)
    return status?.state ?? 'prompt'
  },
  /** Has the phone ask the user now. */
  ask: (of: Guarded): Promise<boolean> =>
    use[of]().then(
      () => true,
      () => false,
    ),
}
