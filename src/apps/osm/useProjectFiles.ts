import { onBeforeUnmount, reactive, ref, watch } from 'vue'
import { toItem, type FileItem } from '@/components/attachments/fileItems'
import { usePagedList } from '@/components/lists/usePagedList'
import { getProjectFiles, type ProjectFile } from '@/model/quota'
import { $utils } from '@/services'

const PAGE = 20
/** a search waits for the end of a word */
const WAIT_MS = 1000

export type ProjectFileItem = FileItem & Pick<ProjectFile, 'bizObject'>

/** All files of a project, by the name that the user looks for. */
export function useProjectFiles(project: { idCode: string }) {
  const keyword = ref('')
  const isWaiting = ref(false)
  const list = usePagedList<ProjectFileItem>(async offset => {
    const vars = { keyword: keyword.value, offset }
    const { result } = await $utils.uiService.executeBffAction(getProjectFiles, { object: project, vars })
    // each shows how far its download is
    return result.attachments.map(file => reactive({ ...toItem(file), bizObject: file.bizObject }))
  }, PAGE)

  let timer: ReturnType<typeof setTimeout> | undefined
  watch(keyword, () => {
    clearTimeout(timer)
    isWaiting.value = true
    timer = setTimeout(() => {
      isWaiting.value = false
      list.show([])
      void list.reload()
    }, WAIT_MS)
  })
  onBeforeUnmount(() => clearTimeout(timer))
  void list.reload()

  return { keyword, isWaiting, ...list }
}
