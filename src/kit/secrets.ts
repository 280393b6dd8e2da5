import { onPhone } from './phone'
import { storage } from './storage'

const keychain = () => import('@aparajita/capacitor-secure-storage')

/**
 * The phone's protected storage (keychain, keystore). A browser has none: what is kept there can be read by everyone
 * who sits at the machine, so a caller leaves passwords out of what it keeps unless `keepsPasswords` says otherwise.
 */
export const secrets = {
  keepsPasswords: onPhone,
  async get<T>(key: string): Promise<T | null> {
    if (!onPhone) return storage.get<T>(key)
    return (await (await keychain()).SecureStorage.get(key, false)) as T | null
  },
  async set(key: string, value: unknown): Promise<void> {
    if (onPhone) await (await keychain()).SecureStorage.set(key, value as object as unknown[], false)
    else storage.set(key, value)
  },
  async remove(key: string): Promise<void> {
    if (onPhone) await (await keychain()).SecureStorage.remove(key)
    else storage.remove(key)
  },
}
