import type { ObjectAnswer } from '@/model/aiChat'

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

/** What can be read of an answer that isn't whole, or not yet: of the JSON text of objects, its words. */
export const readSoFar = (text: string, isComing = false) =>
  text.startsWith(isComing ? '{"' : '{"msgType":')
    ? (/^\{"msgType":"\w*","content":"([^"\\]*)/.exec(text)?.[1] ?? '')
    : text

/** A question back to the user: its first line asks, each further one is a choice behind its list mark. */
export function readChoices(text: string) {
  const [question = '', ...lines] = text.split('\n')
  return { question, choices: lines.filter(line => line.trim()).map(line => line.slice(2)) }
}
