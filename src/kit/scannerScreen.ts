import { h, onMounted, onUnmounted, ref } from 'vue'
import { mountComponent } from 'vant/es/utils/mount-component'
import './scannerScreen.css'

const LOOK_EVERY = 150

async function watchCamera(video: HTMLVideoElement, found: (text: string) => void) {
  const stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment' } })
  const { default: read } = await import('jsqr')
  video.srcObject = stream
  await video.play()
  const canvas = document.createElement('canvas')
  const pen = canvas.getContext('2d', { willReadFrequently: true })!
  const timer = setInterval(() => {
    const { videoWidth: width, videoHeight: height } = video
    if (!width) return
    Object.assign(canvas, { width, height })
    pen.drawImage(video, 0, 0)
    const code = read(pen.getImageData(0, 0, width, height).data, width, height)
    if (code?.data) found(code.data)
  }, LOOK_EVERY)
  return () => {
    clearInterval(timer)
    stream.getTracks().forEach(track => track.stop())
  }
}

interface Answer {
  found(text: string | null): void
  failed(reason: unknown): void
}

const scanner = ({ found, failed }: Answer) => ({
  setup() {
    const video = ref<HTMLVideoElement>()
    let camera: Promise<() => void>
    onMounted(() => {
      camera = watchCamera(video.value!, found)
      camera.catch(failed)
    })
    onUnmounted(() =>
      camera.then(
        stop => stop(),
        () => undefined,
      ),
    )
    return () =>
      h('div', { class: 'scanner' }, [
        h('video', { ref: video, muted: true, playsinline: true }),
        h('div', { class: 'scanner-frame' }),
        h('p', '将二维码放入框内，即可自动扫描'),
        h('button', { onClick: () => found(null) }, '取消'),
      ])
  },
})

/** The camera over the whole screen until it sees a QR code. Null when closed; rejects when there is no camera to use. */
export function openScanner() {
  let [close, unmount] = [() => {}, () => {}]
  const text = new Promise<string | null>((found, failed) => {
    close = () => found(null)
    unmount = mountComponent(scanner({ found, failed })).unmount
  }).finally(() => unmount())
  return { text, close }
}
