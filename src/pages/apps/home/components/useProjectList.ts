import { computed, onBeforeUnmount, ref } from 'vue'
import { queryRows } from '@/components/lists/queryRows'
import { PAGE_SIZE, usePagedList } from '@/components/lists/usePagedList'
import { EventClass } from '@/model/eventClasses'
import { projectListOne, projectListTopped, type ListEvent } from '@/model/home'
import { PubsubTags } from '@/pages/apps/durationevent/tags'
import { $utils } from '@/services'
import { isRefusal } from '@/services/failure'
import { FINISHED, projectTabs } from './projectTabs'
import { storedProjects } from './storedProjects'

/** The user's projects in four tabs, the topped ones first. Each tab keeps its rows, so that it is there at once again. */
export function useProjectList() {
  const subjectIdCode = $utils.DC.getSubject().idCode
  const chosen = ref(0)

  const topped = usePagedList(() => queryRows(projectListTopped, { subjectIdCode }), Infinity)
  const lists = projectTabs.map(({ code }) =>
    usePagedList(async from => {
      // a first page waits for the topped rows, else their projects would stand among the others for a moment
      const [page] = await Promise.all([
        queryRows(code, { subjectIdCode, from, size: PAGE_SIZE }),
        from === 0 && topped.reload(),
      ])
      return page
    }),
  )
  const list = computed(() => lists[chosen.value]!)

  const projects = computed(() => {
    const first = topped.rows.value.filter(projectTabs[chosen.value]!.holds)
    const ids = new Set(first.map(({ idCode }) => idCode))
    const others = list.value.rows.value.filter(({ idCode }) => !ids.has(idCode))
    return [...first.map(row => ({ row, isTopped: true })), ...others.map(row => ({ row, isTopped: false }))]
  })

  async function reload() {
    const index = chosen.value
    const { rows, reload: ask } = list.value
    // the next start opens on all running projects
    if ((await ask()) && index !== FINISHED)
      storedProjects.keep([...rows.value, ...lists[0]!.rows.value], topped.rows.value)
  }

  function choose(index: number) {
    if (index === chosen.value) return
    chosen.value = index
    void reload()
  }

  /** A project may have changed, ended or gone while its page was open. */
  async function reloadOne({ idCode }: ListEvent) {
    const { holds } = projectTabs[chosen.value]!
    const { update, drop } = list.value
    try {
      const [fresh] = await queryRows(projectListOne, { idCode })
      // it may be topped by now, or not any more
      await topped.reload()
      if (fresh && holds(fresh)) update(fresh)
      else drop({ idCode })
    } catch (error) {
      if (!isRefusal(error)) return
      topped.drop({ idCode })
      drop({ idCode })
    }
  }

  const { page, topped: stored } = storedProjects.read()
  list.value.show(page)
  topped.show(stored)
  void reload()

  const token = $utils.subscribe(PubsubTags.DEventToProject, EventClass.Event, reload)
  onBeforeUnmount(() => $utils.unsubscribe(token))

  return { chosen, list, projects, reload, choose, reloadOne }
}
