/** Why a paper can't be shown here at all, though nothing is wrong with it. Another app may open it. */
export class Unseen extends Error {
  override name = 'Unseen'
}

/** Stands in the place of a part that can't be drawn. */
export const unseenPart = (what: string) => `${what}，请用其他应用打开查看`
export const isUnseenPart = (text?: string) => !!text?.endsWith(unseenPart(''))

/** Office programs lock a paper by packing it into one of the old kind. */
export function refuseLocked(bytes: ArrayBuffer, mayBeOld = false): void {
  if (new Uint8Array(bytes, 0, Math.min(4, bytes.byteLength)).join() !== '208,207,17,224') return
  if (new TextDecoder('utf-16le').decode(bytes).includes('EncryptedPackage')) throw new Unseen('打开此文档需要密码')
  if (!mayBeOld) throw new Unseen('该格式不支持在线浏览')
}
