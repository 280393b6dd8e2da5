import { h, onMounted, onUnmounted, ref } from 'vue'
import { mountComponent } from 'vant/es/utils/mount-component'
import { takeKeyboard } from './inFront'
import { qrReader } from './qrReader'
import './scannerScreen.css'

const LOOK_EVERY = 150
const pause = () => new Promise(done => setTimeout(done, LOOK_EVERY))

/** Looks through the camera until it sees a code or nobody waits for one any more. The camera is off afterwards. */
async function watchCamera(video: HTMLVideoElement, isOpen: () => boolean): Promise<string | undefined> {
  const stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment' } })
  try {
    const read = await qrReader()
    if (!isOpen()) return undefined
    video.srcObject = stream
    await video.play()
    while (isOpen()) {
      const text = await read(video)
      if (text) return text
      await pause()
    }
  } finally {
    stream.getTracks().forEach(track => track.stop())
  }
}

interface Answer {
  found(text: string): void
  /** without a reason when the user closed it */
  failed(reason?: unknown): void
}

const scanner = ({ found, failed }: Answer) => ({
  setup() {
    const screen = ref<HTMLElement>()
    const video = ref<HTMLVideoElement>()
    let giveBack = () => {}
    let isOpen = true
    onMounted(() => watchCamera(video.value!, () => isOpen).then(text => text && found(text), failed))
    onMounted(() => (giveBack = takeKeyboard(screen.value!)))
    onUnmounted(() => {
      isOpen = false
      giveBack()
    })
    return () =>
      h('div', { ref: screen, class: 'scanner', role: 'dialog', 'aria-label': '扫一扫', tabindex: -1 }, [
        h('video', { ref: video, muted: true, playsinline: true }),
        h('div', { class: 'scanner-frame' }),
        h('p', '将二维码放入框内，即可自动扫描'),
        h('button', { onClick: () => failed() }, '取消'),
      ])
  },
})

/** The camera over the whole screen until it sees a QR code. */
export function openScanner() {
  let [close, unmount] = [() => {}, () => {}]
  const answer = new Promise<string>((found, failed) => {
    close = failed
    unmount = mountComponent(scanner({ found, failed })).unmount
  }).finally(() => unmount())
  return { answer, close: () => close() }
}
