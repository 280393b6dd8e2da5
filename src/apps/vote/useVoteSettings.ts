import { ref } from 'vue'
import { toast } from '@/kit/voices'
import * as codes from '@/model/votes'
import type { VoteContent, VoteOption } from '@/model/votes'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { oneByOne } from '@/services/oneByOne'
const { uiService } = $utils
const isBlank = ({ optionText }: VoteOption) => !optionText?.trim()

/** A vote that is being set up. Each field is saved when it is left. */
export function useVoteSettings(vote: VoteContent) {
  const { idCode } = vote
  const description = ref(vote.description ?? '')
  const options = ref<VoteOption[]>(vote.options?.map(option => ({ ...option })) ?? [])
  const anonymous = ref(false)
  const publicResult = ref(false)

  /** The words on the server, as far as the user has seen them. Of what he was told that others wrote he may keep his own. */
  const known = new Map<string, string>()
  const note = ({ idCode, optionText = '' }: VoteOption) => known.set(idCode, optionText)
  known.set(idCode, description.value)
  options.value.forEach(note)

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
      const isTyped = !!mine && (mine.optionText ?? '') !== known.get(option.idCode)
      note(option)
      return isTyped ? mine : option
    })
    const isTyped = description.value !== known.get(idCode)
    known.set(idCode, result.description ?? '')
    if (!isTyped) description.value = known.get(idCode)!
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
    const text = option.optionText ?? ''
    const _base = { text: known.get(option.idCode) ?? '' }
    await uiService.executeBffAction(codes.updateOption, { vars: { object: { idCode: option.idCode }, text, _base } })
    known.set(option.idCode, text)
    unsaved.delete(option)
  }
  const updateOption = (option: VoteOption) => inTurn(() => sendText(option)).catch(fail)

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

  const described = () => ({
    words: { idCode, description: description.value },
    _base: { description: known.get(idCode)! },
  })
  const updateDescription = () =>
    inTurn(async () => {
      const { words: object, _base } = described()
      await uiService.executeBffAction(codes.updateVote, { vars: { object, _base } })
      known.set(idCode, object.description)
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
        const { words: vote, _base } = described()
        const vars = { vote, _base, anonymous: anonymous.value, publicResult: publicResult.value }
        await uiService.executeBffAction(codes.startVote, { vars })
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
  }
}
