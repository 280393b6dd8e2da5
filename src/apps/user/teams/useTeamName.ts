import { usePage } from '@/kit/pages'
import { toast } from '@/kit/voices'
import { KnowledgeClass } from '@/model/knowledge'
import { isClass } from '@/model/objects'
import type { TeamRecord } from '@/model/teams'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { rewriting } from '@/services/rewriting'
import { setTeamName } from './actions'

const { viewService } = $utils

/** Renames a workspace. A tap beside the editor saves like 确定; only 取消 gives up. */
export function useTeamName(team: () => TeamRecord) {
  const page = usePage()

  async function save(name: string, inWords: ReturnType<typeof rewriting>) {
    const [target, old] = [team(), team().name]
    if (!name || name === old) return
    target.name = name
    try {
      await inWords(name, old, (words, known) =>
        setTeamName({ object: target, vars: { name: words, _base: { name: known } } }),
      )
    } catch (error) {
      target.name = old
      showFailure(error)
      edit(name, inWords)
    }
  }

  /** Begins with what was typed when the server didn't take it. */
  function edit(value = team().name, inWords = rewriting()) {
    if (isClass(team(), KnowledgeClass.Public)) return toast('服务号改名请在管理后台申请')
    const vars = { title: '修改空间名称', value }
    viewService.popupCard(
      page,
      { viewPath: 'apps/durationevent/cards/CrdPopLineEditor', container: 'popupLineContainer' },
      {
        vars,
        events: { close: ({ result }: { result: string }) => result !== 'cancel' && save(vars.value.trim(), inWords) },
      },
    )
  }

  return () => edit()
}
