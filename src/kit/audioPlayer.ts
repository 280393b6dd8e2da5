import { ref } from 'vue'

const source = ref('')
const player = globalThis.Audio ? new Audio() : undefined
const ended = () => (source.value = '')
player?.addEventListener('ended', ended)
player?.addEventListener('error', ended)

// iPhones let it play later on only if a tap has touched it, and some voices have to be fetched first
globalThis.addEventListener?.('click', () => player?.load(), { once: true, capture: true })

/** The one voice of the app: whatever begins to play ends what played before. */
export const audioPlayer = {
  /** what plays now; reactive */
  playing: () => source.value,
  /** Plays it, or stops it when it plays already. */
  toggle(path: string) {
    const isOn = source.value === path
    audioPlayer.stop()
    if (isOn || !path || !player) return
    player.src = path
    source.value = path
    player.play().catch(() => source.value === path && ended())
  },
  stop() {
    player?.pause()
    ended()
  },
}
