import { reactive, ref, shallowRef } from 'vue'
import { underMark } from '@/components/page/underMark'
import { toast } from '@/kit/voices'
import { queryTemplateTree, saveTemplate, type TemplateTree } from '@/model/templates'
import { $utils } from '@/services'
import { useDialog } from '@/services/dialogs'
import { showFailure } from '@/services/failure'
import { makeTemplate } from './dialogs'

const { uiService } = $utils

/** Which task lists of an event, and which of their tasks, go into a template of the user's own. */
export function useTemplateSaving() {
  const { given, answer } = useDialog(makeTemplate)
  const { idCode = '' } = given.object
  const tree = shallowRef<TemplateTree>({ title: '', treeNodes: [] })
  const status = ref<'loading' | 'more' | 'noMore'>('loading')
  const chosen = reactive(new Set<string>())
  const idsOf = ({ id, children }: TemplateTree['treeNodes'][number]) => [id, ...children.map(child => child.id)]

  async function load() {
    status.value = 'loading'
    try {
      const { result } = await uiService.query(
        { templateCode: queryTemplateTree },
        { object: { idCode }, vars: { idCode } },
      )
      tree.value = result
      tree.value.treeNodes.flatMap(idsOf).forEach(id => chosen.add(id))
      status.value = 'noMore'
    } catch (error) {
      showFailure(error, '请稍后再试')
      status.value = 'more'
    }
  }

  /** A list takes its tasks along, both ways. */
  function chooseList(list: TemplateTree['treeNodes'][number], wanted: boolean) {
    for (const id of idsOf(list)) chosen[wanted ? 'add' : 'delete'](id)
  }
  /** A task needs its list; without tasks the list may stay. */
  function chooseItem(list: { id: string }, id: string, wanted: boolean) {
    chosen[wanted ? 'add' : 'delete'](id)
    if (wanted) chosen.add(list.id)
  }

  async function save() {
    const { title, treeNodes } = tree.value
    if (!title) return toast('请输入模版名称')
    const items = treeNodes.flatMap(({ children }) => children).filter(({ id }) => chosen.has(id))
    await underMark(
      async () => {
        await uiService.executeBffAction(saveTemplate, {
          vars: {
            title,
            event: { idCode },
            object: {},
            linkIdCodes: treeNodes.map(({ id }) => id).filter(id => chosen.has(id)),
            subItemIdCodes: items.map(({ id }) => id),
            subItemEventIdCodes: items.flatMap(({ event }) => event?.idCode ?? []),
          },
        })
        toast('模版已保存')
        await answer(true)
      },
      '保存中...',
      '保存失败',
    )
  }

  void load()
  return { tree, status, chosen, load, chooseList, chooseItem, save }
}
