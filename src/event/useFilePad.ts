import { onBeforeUnmount, ref } from 'vue'
import { onKeyboardHeight } from '@/kit/keyboard'
import { storage } from '@/kit/storage'
import { $utils } from '@/services'
import { eventState, mutations } from './state'

const USUAL = 300
const key = () => $utils.getSettingKey_global($utils.DC.settingKeys.KEY_keyboard_height)

/** What goes along with a text lies where the keyboard was, as tall, so that nothing jumps when one replaces the other. */
export function useFilePad(keyboardOpened?: () => unknown) {
  const isOpen = ref(false)
  const height = ref(USUAL)
  mutations.loadKeyboardHeight()
  if (eventState.keyboardHeight) height.value = eventState.keyboardHeight

  const stop = onKeyboardHeight(keyboard => {
    if (!keyboard) return
    isOpen.value = false
    height.value = keyboard
    mutations.setBoardHeight({ keyboardHeight: keyboard })
    storage.set(key(), String(keyboard))
    keyboardOpened?.()
  })
  onBeforeUnmount(stop)

  return { isOpen, height }
}
