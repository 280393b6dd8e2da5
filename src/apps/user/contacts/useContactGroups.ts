import { computed, ref } from 'vue'
import { toast } from '@/kit/voices'
import type { DEvent } from '@/model/events'
import type { ObjectRecord } from '@/model/objects'
import { showFailure } from '@/services/failure'
import { flat, joined, keepTicks, matches, rowsOf, type ContactGroup } from './contactGroups'
import { contactSources } from './contactSources'
import { groupRanges } from './groupRanges'
import type { MemberSelectVars, SelectRow } from './protocol'

/** The people around the user in groups, with his ticks in their rows. */
export function useContactGroups(
  object: Partial<ObjectRecord> | null | undefined,
  vars: MemberSelectVars,
  limit: number,
) {
  const { groupOptions } = vars
  const ranges = groupRanges(groupOptions)
  const sources = contactSources(object, vars, ranges)
  const groups = ref<ContactGroup[]>([])
  const isLoading = ref(true)
  const text = ref('')

  /** Those whose group isn't open yet count all the same. */
  const ticked = vars.ticked ?? []
  const withTicks = (letters: ContactGroup['letters']) => keepTicks(ticked, letters)

  async function open(group: ContactGroup) {
    group.expanded = true
    if (!group.refresh || group.isLoading) return
    group.isLoading = true
    try {
      group.letters = keepTicks(rowsOf(group), withTicks(await group.refresh()))
      group.refresh = undefined
    } catch (error) {
      showFailure(error)
      // a tap tries again
      group.expanded = !!group.letters.length
    }
    group.isLoading = false
  }

  /** The one that the opener wants, else the closest to the object that has somebody to offer. */
  function firstOpen() {
    const { idCode, root, tenant } = (object ?? {}) as Partial<DEvent>
    const around = [idCode, root?.idCode, tenant?.idCode ?? root?.tenant?.idCode]
    const offers = groups.value.filter(({ letters, refresh }) => letters.length || refresh)
    const near = around.flatMap(id => offers.find(group => group.id === id) ?? [])
    return groups.value.find(({ id }) => id === groupOptions?.activeGroup) ?? near[0] ?? offers[0] ?? groups.value[0]
  }

  async function load() {
    for (const code of ranges) {
      try {
        // a menu of the server may name one that nobody knows here
        const found = (await sources[code]?.()) ?? []
        groups.value.push(
          ...found.map(group => ({ ...group, letters: withTicks(group.letters), expanded: false, isLoading: false })),
        )
      } catch (error) {
        // the other groups are still of use
        showFailure(error)
      }
    }
    isLoading.value = false
    const group = firstOpen()
    if (group) await open(group)
    // a search finds these people too, though nobody has opened their group
    for (const late of groups.value.filter(({ later, letters }) => later && !letters.length)) {
      const letters = await late.later!()
      if (!letters) groups.value = groups.value.filter(one => one !== late)
      else if (!late.letters.length) late.letters = withTicks(letters)
    }
  }

  const rows = computed(() => groups.value.flatMap(rowsOf))
  const chosen = computed(() => {
    const shown = new Set(rows.value.map(({ user }) => user.idCode))
    return joined([
      ...ticked.filter(({ user }) => !shown.has(user.idCode)),
      ...rows.value.filter(({ checked }) => checked),
    ])
  })
  const found = computed(() => (text.value ? flat(joined(rows.value.filter(matches(text.value)))) : []))

  /** `list`: the rows among which the limit counts. */
  function toggle(row: SelectRow, list: SelectRow[]) {
    const isChosen = !row.checked
    if (isChosen && vars.selectType !== 'radio' && list.filter(({ checked }) => checked).length >= limit)
      return toast(`当前可添加成员数量最多${limit}个`)
    for (const other of rows.value) {
      const isSame = other.user.idCode === row.user.idCode
      if (vars.selectType === 'radio' || (isSame && !isChosen)) other.checked = false
    }
    row.checked = isChosen
  }

  return {
    groups,
    isLoading,
    text,
    found,
    chosen,
    canInvite: ranges.includes('invite') && limit > 0,
    load,
    toggle,
    tap: (group: ContactGroup) => (group.expanded ? (group.expanded = false) : open(group)),
  }
}
