import type { Message } from '@/model/messages'

/** How far this device's clock is ahead of the server's, as the last new message told. */
let ahead = 0

export const noteTime = ({ createTime }: Pick<Message, 'createTime'>) => {
  if (createTime) ahead = Date.now() - Date.parse(createTime)
}

/** In milliseconds, by the server's clock. */
export const ageOf = ({ createTime }: Pick<Message, 'createTime'>) => Date.now() - ahead - Date.parse(createTime ?? '')
