import { getBeingId, type ObjectRef } from '@/model/objects'
import { DC } from './dc'

/** Storage keys of settings: per person, per device, per object, or inside a settings record. */
export const settingKeyHelpers = {
  getSettingKey_person: (name: string) => `person.${getBeingId(DC.getSubject())}.${name}`,
  getSettingKey_global: (name: string) => `global.${name}`,
  getSettingKey_object: (name: string, object: ObjectRef) =>
    `object.${getBeingId(DC.getSubject())}.${getBeingId(object)}.${name}`,
  getChildSettingKey: (name: string) => name,
  getChildSettingKey_object: (name: string, object: ObjectRef) => `${name}_${getBeingId(object)}`,
}
