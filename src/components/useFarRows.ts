import { computed, shallowRef, toRaw } from 'vue'

type Part<Row> = { id: string; row: Row; index: number } | { id: string; far: Row[] }

interface Options<Row> {
  rows(): Row[]
  idOf(row: Row): string
  /** so many are there from the beginning */
  first(): number
  /** so many that nobody came near have one place, since each element costs a phone time */
  many: number
}

/**
 * The rows of a list whose elements have to stand side by side, since people move them: those that somebody came near, and
 * places for many of the others. `come` brings some, which then stay.
 */
export function useFarRows<Row extends object>({ rows, idOf, first, many }: Options<Row>) {
  const near = shallowRef<ReadonlySet<string>>(new Set())
  const come = (...ids: string[]) => (near.value = new Set([...near.value, ...ids]))
  const parts = computed(() => {
    const all: Part<Row>[] = []
    let far: Row[] | undefined
    for (const [index, row] of rows().entries()) {
      const id = idOf(toRaw(row))
      if (index < first() || near.value.has(id)) {
        far = undefined
        all.push({ id, row, index })
      } else if (far && index % many) far.push(row)
      else all.push({ id: `far ${id}`, far: (far = [row]) })
    }
    return all
  })
  const comeAll = (far: Row[]) => come(...far.map(row => idOf(toRaw(row))))
  return { parts, come, comeAll }
}
