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

  /** One call after the other, so that the vote starts with what was typed last. */
  const inTurn = oneByOne()
  /** Texts that didn't reach the server; the start tries again. */
  const unsaved = new Set<VoteOption>()
  async function addOption() {
    try {
      const { result } = await inTurn(() =>
        uiService.executeBffAction(codes.addOption, { vars: { vote: { idCode }, text: '' } }),
      )
      options.value.push({ idCode: result.idCode, optionText: '' })
    } catch (error) {
      showFailure(error)
    }
  }

  const sendText = async (option: VoteOption) => {
    unsaved.add(option)
    const vars = { object: { idCode: option.idCode }, text: option.optionText ?? '' }
    await uiService.executeBffAction(codes.updateOption, { vars })
    unsaved.delete(option)
  }
  const updateOption = (option: VoteOption) => inTurn(() => sendText(option)).catch(error => showFailure(error))

  async function removeOption(option: VoteOption) {
    if (options.value.length < 2) return toast('至少保留一个选项')
    const object = { idCode: option.idCode }
    try {
      await inTurn(() => uiService.executeBffAction(codes.removeOption, { object, vars: { object } }))
      unsaved.delete(option)
      options.value = options.value.filter(other => other.idCode !== option.idCode)
    } catch (error) {
      showFailure(error)
    }
  }

  const updateDescription = () =>
    inTurn(() =>
      uiService.executeBffAction(codes.updateVote, { vars: { object: { idCode, description: description.value } } }),
    ).catch(error => showFailure(error))

  /** Whether the vote has started. */
  async function startVote(): Promise<boolean> {
    if (options.value.every(isBlank)) {
      toast('请填写至少一个选项')
      return false
    }
    try {
      await inTurn(async () => {
        for (const option of unsaved) await sendText(option)
        await uiService.executeBffAction(codes.startVote, {
          vars: {
            vote: { idCode, description: description.value },
            anonymous: anonymous.value,
            publicResult: publicResult.value,
          },
        })
      })
      toast('投票已开始')
      return true
    } catch (error) {
      showFailure(error)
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
