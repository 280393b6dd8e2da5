import { ref } from 'vue'
import { toast } from '@/kit/voices'
import * as codes from '@/model/votes'
import type { VoteContent, VoteOption } from '@/model/votes'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { oneByOne } from '@/services/oneByOne'
import { rewriting } from '@/services/rewriting'
const { uiService } = $utils
const isBlank = ({ optionText }: VoteOption) => !optionText?.trim()

/** A vote that is being set up. Each field is saved when it is left. */
export function useVoteSettings(vote: VoteContent) {
  const { idCode } = vote
  const description = ref(vote.description ?? '')
  const options = ref<VoteOption[]>(vote.options?.map(option => ({ ...option })) ?? [])
  const anonymous = ref(false)
  const publicResult = ref(false)

  /** The words on the server, as far as the user has seen them. */
  const known = new Map<string, string>()
  const note = ({ idCode, optionText = '' }: VoteOption) => known.set(idCode, optionText)
  known.set(idCode, description.value)
  options.value.forEach(note)
  const writers = new Map<string, ReturnType<typeof rewriting>>()
  async function write(object: string, words: string, send: (words: string, known: string) => Promise<unknown>) {
    const inWords = writers.get(object) ?? rewriting()
    writers.set(object, inWords)
    await inWords(words, known.get(object) ?? '', send)
    known.set(object, words)
  }

  /** What others have changed meanwhile, without what the user is writing. */
  async function follow() {
    const { result } = await uiService.executeBffAction(codes.getVote, {
      object: { idCode },
      vars: { idCode },
      quiet: true,
    })
    const own = new Map(options.value.map(option => [option.idCode, option]))
    options.value = (result.options ?? []).map(option => {
      const mine = own.get(option.idCode)
      if (mine && isTyped(mine)) return mine
      note(option)
      return option
    })
    if (description.value === known.get(idCode)) {
      description.value = result.description ?? ''
      known.set(idCode, description.value)
    }
    for (const option of unsaved) if (!options.value.includes(option)) unsaved.delete(option)
  }
  async function fail(error: unknown) {
    showFailure(error)
    await inTurn(follow).catch(() => undefined)
  }

  /** One call after the other, so that the vote starts with what was typed last. */
  const inTurn = oneByOne()
  /** Texts that didn't reach the server; the start tries again. */
  const unsaved = new Set<VoteOption>()
  async function addOption() {
    try {
      const { result } = await inTurn(() =>
        uiService.executeBffAction(codes.addOption, { vars: { vote: { idCode }, text: '' } }),
      )
      const option = { idCode: result.idCode, optionText: '' }
      note(option)
      options.value.push(option)
    } catch (error) {
      await fail(error)
    }
  }

  const sendText = async (option: VoteOption) => {
    unsaved.add(option)
    const object = { idCode: option.idCode }
    await write(object.idCode, option.optionText ?? '', (text, before) =>
      uiService.executeBffAction(codes.updateOption, { vars: { object, text, _base: { text: before } } }),
    )
    unsaved.delete(option)
  }
  /** A field that goes with its option is left by that, too. */
  const updateOption = async (option: VoteOption) =>
    options.value.includes(option) && inTurn(() => sendText(option)).catch(fail)

  async function removeOption(option: VoteOption) {
    if (options.value.length < 2) return toast('至少保留一个选项')
    const object = { idCode: option.idCode }
    try {
      await inTurn(() => uiService.executeBffAction(codes.removeOption, { object, vars: { object } }))
      unsaved.delete(option)
      options.value = options.value.filter(other => other.idCode !== option.idCode)
    } catch (error) {
      await fail(error)
    }
  }

  const saveDescription = () =>
    write(idCode, description.value, (words, before) => {
      const vars = { object: { idCode, description: words }, _base: { description: before } }
      return uiService.executeBffAction(codes.updateVote, { vars })
    })
  const updateDescription = () => inTurn(saveDescription).catch(fail)

  const isTyped = ({ idCode: option, optionText = '' }: VoteOption) => optionText !== known.get(option)
  const typed = () => [{ idCode, optionText: description.value }, ...options.value].filter(isTyped)
  const isUnsaved = () => typed().length > 0
  const save = () =>
    inTurn(async () => {
      for (const option of options.value.filter(isTyped)) await sendText(option)
      if (isUnsaved()) await saveDescription()
    }).catch(fail)

  /** Whether the vote has started. */
  async function startVote(): Promise<boolean> {
    if (options.value.every(isBlank)) {
      toast('请填写至少一个选项')
      return false
    }
    try {
      await inTurn(async () => {
        for (const option of unsaved) await sendText(option)
        const choices = { anonymous: anonymous.value, publicResult: publicResult.value }
        await write(idCode, description.value, (words, before) => {
          const vars = { vote: { idCode, description: words }, _base: { description: before }, ...choices }
          return uiService.executeBffAction(codes.startVote, { vars })
        })
      })
      toast('投票已开始')
      return true
    } catch (error) {
      await fail(error)
      return false
    }
  }

  return {
    description,
    options,
    anonymous,
    publicResult,
    addOption,
    updateOption,
    removeOption,
    updateDescription,
    startVote,
    isUnsaved,
    save,
  }
}
