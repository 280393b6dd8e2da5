/** What every server object carries. Records grow by merging: a field may be absent until its part is loaded. */
export interface ObjectRecord {
  /** class code + "@" + two ids of 24 hexadecimal digits joined by "_" */
  idCode: string
  classCodes?: string[]
  title?: string
  creator?: UserRecord
  createTime?: string
  lastModifyTime?: string
}

export interface UserRecord {
  idCode: string
  classCodes?: string[]
  name?: string
  avatar?: string
  phone?: string
  email?: string
  remark?: string
  tags?: unknown[]
}

/** Anything that names an object. */
export type ObjectRef = { idCode: string } | string

const idCodeOf = (ref: Partial<ObjectRecord> | string | null | undefined) =>
  typeof ref === 'string' ? ref : (ref?.idCode ?? '')

/** The class code in front of the at sign. */
export const getClassCode = (ref: Partial<ObjectRecord> | string | null | undefined) => idCodeOf(ref).split('@')[0]!

/** The part that names the object whatever class it is looked at as: hexadecimal digits and "_" only. */
export const getBeingId = (ref: Partial<ObjectRecord> | string | null | undefined) => {
  const id = idCodeOf(ref)
  return id.slice(id.indexOf('@') + 1)
}

export const isClass = (object: { classCodes?: string[] } | null | undefined, classCode: string) =>
  !!object?.classCodes?.includes(classCode)

const HEX = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'))

const ID_BYTES = 24
const random = new Uint8Array(ID_BYTES * 100)
let used = random.length

export function newIdCode(classCode: string) {
  // whoever copies a project needs thousands, and asking the system takes the longest
  if (used === random.length) {
    crypto.getRandomValues(random)
    used = 0
  }
  let digits = ''
  for (const end = used + ID_BYTES; used < end; used++) digits += HEX[random[used]!]
  return `${classCode}@${digits.slice(0, 24)}_${digits.slice(24)}`
}
