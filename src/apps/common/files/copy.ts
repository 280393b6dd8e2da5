import { clipboard } from '@/kit/clipboard'
import { toast } from '@/kit/voices'
import { $utils } from '@/services'
import { Failure } from '@/services/failure'

interface CopyParams {
  object?: { content?: { text?: string } } | null
}

/** Copies the text of an object's content, from a menu. */
export async function copy({ object }: CopyParams): Promise<null> {
  if (!object?.content) throw new Failure('没有可复制的内容')
  $utils.copyToClipboard(object.content.text ?? '', error => toast(error ? '复制失败' : '内容已复制'))
  return null
}

/** Copies a message and says nothing, unlike `copy`. */
export async function copyMessage({ object }: CopyParams): Promise<string> {
  const { content } = object ?? {}
  if (!content) throw new Failure('未指定消息内容')
  const text = content.text ?? ''
  await clipboard.write(text)
  return text
}
