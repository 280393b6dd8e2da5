import { onBeforeUnmount } from 'vue'
import { storage } from '@/kit/storage'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'

const SAVE_AFTER_MS = 500
type Settings = Record<string, unknown>

/** How the user has arranged this event on this device: folded contents, filters, the order of lists. */
export function useLocalSettings(event: DEvent) {
  const key = () => $utils.getSettingKey_object($utils.DC.settingKeys.KEY_devent, event)
  let saving: ReturnType<typeof setTimeout> | undefined

  function save() {
    clearTimeout(saving)
    saving = undefined
    const settings = event._settings_local ?? {}
    if (Object.keys(settings).length) storage.set(key(), settings)
    else storage.remove(key())
  }

  /** What was changed a moment ago may not be stored yet. */
  function read() {
    if (saving) save()
    event._settings_local = storage.get<Settings>(key()) ?? {}
  }

  /** What is as usual isn't kept. */
  function set(values: Settings) {
    const settings = (event._settings_local ??= {})
    for (const [name, value] of Object.entries(values)) {
      if (value === undefined) delete settings[name]
      else settings[name] = value
    }
    clearTimeout(saving)
    saving = setTimeout(save, SAVE_AFTER_MS)
  }

  onBeforeUnmount(() => saving && save())
  return { read, set }
}
