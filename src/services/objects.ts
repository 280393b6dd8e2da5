import { getBeingId, getClassCode, isClass, type ObjectRef } from '@/model/objects'

const idOf = (ref: ObjectRef | null | undefined) => (typeof ref === 'string' ? ref : ref?.idCode)

/** Small functions on server objects and plain values, spread into `$utils`. */
export const objectHelpers = {
  isClass,
  getClassCode,
  getBeingId,

  isSameQNObject(a?: ObjectRef | null, b?: ObjectRef | null) {
    const id = idOf(a)
    return !!id && id === idOf(b)
  },
  isQNClass: (idCode: ObjectRef | null | undefined, classCode: string) =>
    !!idCode && getClassCode(idCode) === classCode,
  /** Names one idCode exactly, in letters, digits and "_" only: fit for element ids. */
  getFullId: (ref: ObjectRef) => (idOf(ref) ?? '').replace(/\W/g, '_'),
  getNewUUID: () => crypto.randomUUID?.() ?? `${Date.now().toString(16)}-${Math.random().toString(16).slice(2)}`,

  /** Ascending unless `ascending` is false; equal ones keep their order. */
  sortBy<Item extends object>(list: Item[], field: keyof Item, ascending = true): Item[] {
    const sign = ascending ? 1 : -1
    return [...list].sort((a, b) => (a[field] === b[field] ? 0 : a[field] < b[field] ? -sign : sign))
  },
  filterValuesOfList: <Item extends object, Field extends keyof Item>(list: Item[], field: Field): Item[Field][] =>
    list.map(item => item[field]),
  clone: <Value>(value: Value): Value => (value === undefined ? value : (JSON.parse(JSON.stringify(value)) as Value)),

  /** Copies what the target already has. */
  assignTo<Target extends object>(target: Target, source?: object | null): Target {
    for (const [key, value] of Object.entries(source ?? {})) if (key in target) Object.assign(target, { [key]: value })
    return target
  },
  /** Copies everything, in place, so that views bound to the target see it. */
  forceAssignTo: <Target extends object>(target: Target, source?: object | null): Target =>
    Object.assign(target, source),

  isArray: Array.isArray,
  isEmtpyString: (text?: string | null) => !text,
  /** Replaces "%1", "%2", … by the values in order. */
  format: (pattern: string, ...values: unknown[]) =>
    pattern.replace(/%(\d+)/g, (mark, n) => String(values[n - 1] ?? mark)),
  extractFilename: (path: string) => path.slice(path.lastIndexOf('/') + 1),
}
