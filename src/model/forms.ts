import type { Based } from './based'
import { bff, query } from './codes'
import type { UserRecord } from './objects'
import { typedDigits } from './typedNumber'

export const FormClass = {
  Content: 'kelbo.custom.field.content.FieldsContent',
  Group: 'kelbo.custom.field.FieldDefineGroup',
  Field: 'kelbo.custom.field.FieldDefine',
} as const

type Named = { idCode: string }
/** What was filled in, by the keys of the fields. A choice is a list, since several may be ticked. */
export type FormValues = Record<string, unknown>

export interface FieldDefine extends Named {
  name: string
  key: string
  /** "string" is what people add themselves; the other types come with the form */
  type: string
  option?: { inputOptions?: { label: string; value: string | number }[] }
}

/** A number in which something else was written. What stood there before hinders nobody who fills in the rest. */
export const misreadNumber = (fields: FieldDefine[], values: FormValues, before: FormValues[]) =>
  fields.find(
    ({ key, type }) =>
      type === 'number' &&
      typedDigits(String(values[key] ?? '')) === undefined &&
      !before.some(known => known[key] === values[key]),
  )

/** A form that a workspace has made for its events. */
export interface FieldDefineGroup extends Named {
  title: string
  defineFields?: FieldDefine[]
  creator?: UserRecord
  /** drawn and filled in on the service's web pages */
  isDesigner?: boolean
  /** filled in many times; each time is a row */
  isList?: boolean
}

/** A content of an event: one form and what was filled in. */
export interface FieldsContent extends Named {
  classCodes?: string[]
  creator?: UserRecord
  defineGroup?: FieldDefineGroup
  fieldsInfo?: FieldsInfo
}

export const getFieldsContent = bff<Partial<FieldsContent>, FieldsContent>('kelbo.config.custom.field.bff.content.get')
export interface FieldsInfo {
  form?: FormValues
  rows?: FormValues[]
}
export const setFieldsInfo = bff<{ object: Named; event: Named; fieldsInfo: FieldsInfo } & Based<FieldsInfo>>(
  'kelbo.config.custom.field.bff.content.setFieldsInfo',
)
/** The form stands in the content that the call names. */
export const setDefineGroup = bff<Based<{ defineGroup: string }>>(
  'kelbo.config.custom.field.bff.content.setDefineGroup',
)

export const queryDefineGroups = query<Named, FieldDefineGroup>('kelbo.config.custom.field.tpl.defineGroupByOwner')
export const queryDefineGroup = query<Named, FieldDefineGroup>('kelbo.config.custom.field.tpl.defineGroup.detail')

export const addField = bff<{ object: { name: string; defineGroup: Named } }>(
  'kelbo.config.custom.field.bff.fieldDefine.add',
)
export const updateField = bff<{ object: Named & { name?: string; type?: string } } & Based<{ name: string }>>(
  'kelbo.config.custom.field.bff.fieldDefine.update',
)
export const deleteField = bff<{ object: Named }>('kelbo.config.custom.field.bff.fieldDefine.delete')
