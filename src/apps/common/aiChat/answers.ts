import type { AIChatMessage, ObjectAnswer } from '@/model/aiChat'
import { asRead } from '@/model/markdown'

const KINDS = {
  devents: 'morvane.platform.event.DurationEvent',
  templates: 'morvane.platform.event.template.TemplateInfo',
}

/** An answer that is the JSON text of projects or templates; everything else is a text. */
export function readObjects(
  text: string,
): (ObjectAnswer & { result: { idCode: string; title: string }[] }) | undefined {
  if (!text.startsWith('{') || !text.endsWith('}')) return undefined
  try {
    const { msgType, content, result } = JSON.parse(text) as Partial<ObjectAnswer>
    if (!msgType || !Object.hasOwn(KINDS, msgType)) return undefined
    return {
      msgType,
      content: content ?? '',
      result: (result ?? []).map(object => ({
        ...object,
        idCode: object.idCode && `${KINDS[msgType]}@${object.idCode}`,
      })),
    }
  } catch {
    return undefined
  }
}

/** Bold words whose second mark hasn't come. */
function closed(text: string) {
  const parts = text.slice(text.lastIndexOf('\n') + 1).split('**')
  if (parts.length % 2) return text
  return parts.at(-1)!.trim() ? `${text.trimEnd()}**` : text.slice(0, text.lastIndexOf('**'))
}

/** What can be read of an answer that isn't whole, or not yet: of the JSON text of objects, its words. */
export function readSoFar(text: string, isPart = false) {
  if (text.startsWith(isPart ? '{"' : '{"msgType":'))
    return /^\{"msgType":"\w*","content":"([^"\\]*)/.exec(text)?.[1] ?? ''
  return isPart ? closed(text) : text
}

/** A question back to the user: its first line asks, each further one is a choice behind its list mark. */
export function readChoices(text: string) {
  const [question = '', ...lines] = text.split('\n')
  return { question, choices: lines.filter(line => line.trim()).map(line => line.slice(2)) }
}

function wordsIn(text: string) {
  const objects = readObjects(text)
  return objects ? [objects.content, ...objects.result.map(({ title }) => title)].join('\n') : asRead(readSoFar(text))
}
/** What a whole answer says, to be copied. */
export const wordsOf = ({ exContents = [], content }: AIChatMessage) =>
  [...exContents, content].map(wordsIn).join('\n\n')
