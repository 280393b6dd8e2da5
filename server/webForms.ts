import { randomUUID } from 'node:crypto'
import { html, raw } from 'hono/html'
import { isSame } from '@/model/based'
import { setFieldsInfo, type FieldDefine, type FieldsInfo, type FormValues } from '@/model/forms'
import { typedDigits } from '@/model/typedNumber'
import { Refusal, refuse } from './answers'
import { fieldsContentOf, mayFill } from './features/contents/forms'
import type { Caller } from './features/chat/rooms'
import { run } from './protocol'
import type { TeamServer } from './teamServer'

/** The page that answers takes this one's place, or each row would take the user one more step back. */
const sending = `document.onsubmit = async event => {
  event.preventDefault()
  const body = new URLSearchParams(new FormData(event.target))
  body.set(event.submitter.name, event.submitter.value)
  try {
    const answer = await fetch('', { method: 'POST', body })
    const page = await answer.text()
    document.open()
    document.write(page)
    document.close()
  } catch {
    alert('请稍后再试')
  }
}`

/** What a page sends beside the fields, whose keys begin with no blank. */
const Sent = {
  /** tells a row that is sent twice from two that say the same */
  id: ' id',
  /** what is to be done, by the buttons' values */
  step: ' step',
  /** the row, or the form, as it was when the user began to change it */
  was: ' was',
} as const
type Step = 'add' | 'edit' | 'save' | 'ask' | 'remove' | 'leave'
export type Posted = Record<string, unknown>

const button = (step: Step, text: string, label = text) =>
  html`<button name="${Sent.step}" value="${step}" aria-label="${label}">${text}</button>`
const hidden = (name: string, value: string) => html`<input type="hidden" name="${name}" value="${value}" />`

const textOf = (value: unknown) => (Array.isArray(value) ? value.join(', ') : String(value ?? ''))
const choicesOf = ({ option }: FieldDefine) => option?.inputOptions ?? []

function fieldInput(field: FieldDefine, value: unknown) {
  const { name, key, type } = field
  const choices = choicesOf(field).map(({ label, value: own }) => ({ label, own, isOn: [value].flat().includes(own) }))
  if (type === 'checkbox')
    return html`<fieldset>
      <legend>${name}</legend>
      ${choices.map(
        ({ label, own, isOn }) =>
          html`<label><input name="${key}" type="checkbox" value="${own}" ${isOn ? 'checked' : ''} />${label}</label>`,
      )}
    </fieldset>`
  if (type === 'select')
    return html`<label
      >${name}<select name="${key}">
        <option></option>
        ${choices.map(({ label, own, isOn }) => html`<option value="${own}" ${isOn ? 'selected' : ''}>${label}</option>`)}
      </select></label
    >`
  const [kind, mode] = [type === 'date' ? 'date' : 'text', type === 'number' ? 'decimal' : 'text']
  return html`<label>${name}<input name="${key}" type="${kind}" inputmode="${mode}" value="${textOf(value)}" /></label>`
}

/** A choice goes by the value that the form gives it, and a number by its digits. */
function filledIn(field: FieldDefine, posted: unknown) {
  const texts = [posted ?? []].flat()
  const chosen = choicesOf(field).flatMap(({ value }) => (texts.includes(String(value)) ? value : []))
  if (field.type === 'checkbox') return chosen
  if (field.type === 'select') return chosen[0] ?? ''
  const text = String(texts[0] ?? '').trim()
  return field.type === 'number' ? (typedDigits(text) ?? text) : text
}

/** What somebody is about to write, when the page has to come again. */
interface Writing {
  values: FormValues
  was?: FormValues
  refused?: string
  asks?: boolean
  /** nothing else on the page would say so */
  isSaved?: boolean
}

export function formPage(caller: Caller, object: object, writing?: Writing) {
  const { defineGroup, fieldsInfo = {} } = fieldsContentOf(caller, object)
  const { defineFields: fields = [], isList, isDesigner } = defineGroup ?? {}
  const { form = {} } = fieldsInfo
  // any other one is filled in by the app
  const isOpen = (isList || isDesigner) && mayFill(caller, object)
  const { values = isList ? {} : form, was = isList ? undefined : form, refused, asks, isSaved } = writing ?? {}
  const buttons = () => {
    if (asks) return html`${button('remove', '删除')} ${button('edit', '取消')}`
    if (!isList) return button('save', '保存')
    return was
      ? html`${button('save', '保存')} ${button('ask', '删除')} ${button('leave', '取消')}`
      : button('add', '添加')
  }
  const table = html`<table>
    <tr>
      ${fields.map(({ name }) => html`<th>${name}</th>`)}${isList && isOpen ? html`<th></th>` : ''}
    </tr>
    ${(isList ? (fieldsInfo.rows ?? []) : [form]).map(
      row =>
        html`<tr>
          ${fields.map(({ key }) => html`<td>${textOf(row[key])}</td>`)}
          ${
            isList && isOpen
              ? html`<td>
                  <form method="post">${hidden(Sent.was, JSON.stringify(row))}${button('edit', '修改')}</form>
                </td>`
              : ''
          }
        </tr>`,
    )}
  </table>`
  return {
    title: defineGroup?.title,
    body: html`${isOpen && was ? '' : table} ${refused ? html`<p class="refused" role="alert">${refused}</p>` : ''}
    ${
      isOpen
        ? html`<form method="post" class="fields">
              ${hidden(Sent.id, randomUUID())}${was ? hidden(Sent.was, JSON.stringify(was)) : ''}
              ${fields.map(field => fieldInput(field, values[field.key]))}
              ${isSaved ? html`<p role="status">已保存</p>` : ''}
              ${asks ? html`<p role="alert">确定要删除这一行吗？</p>` : ''} ${buttons()}
            </form>
            <script>
              ${raw(sending)}
            </script>`
        : ''
    }`,
  }
}

const without = (rows: FormValues[], at: number, ...instead: FormValues[]) => [
  ...rows.slice(0, at),
  ...instead,
  ...rows.slice(at + 1),
]

/** The form as a step leaves it. A row goes by what stood in it, since others add and delete some, too. */
function changed({ form, rows = [] }: FieldsInfo, step: Step, values: FormValues, was?: FormValues): FieldsInfo {
  const at = rows.findIndex(row => isSame(row, was))
  if (step !== 'remove' && !Object.values(values).flat().some(Boolean)) refuse('请先填写内容')
  if (step === 'add') return { form, rows: [...rows, values] }
  // nobody may have heard that it was saved
  if (step === 'save' && at < 0 && rows.some(row => isSame(row, values))) return { form, rows }
  if (at < 0) refuse('这一行已被他人修改或删除', 'form.noRow')
  return { form, rows: without(rows, at, ...(step === 'save' ? [values] : [])) }
}

/** Does what the user asks for, or answers what he has to see first. */
export async function fillForm(
  server: TeamServer,
  caller: Caller,
  { object, token = '' }: { object: object; token?: string },
  posted: Posted,
): Promise<Writing | undefined> {
  const { defineGroup, fieldsInfo = {} } = fieldsContentOf(caller, object)
  const { defineFields: fields = [], isList } = defineGroup ?? {}
  const step = posted[Sent.step] as Step
  const was = posted[Sent.was] ? (JSON.parse(String(posted[Sent.was])) as FormValues) : undefined
  if (step === 'leave') return undefined
  if (step === 'edit' && !posted[Sent.id]) return { values: was ?? {}, was }
  const values: FormValues = Object.fromEntries(fields.map(field => [field.key, filledIn(field, posted[field.key])]))
  if (step === 'edit' || step === 'ask') return { values, was, asks: step === 'ask' }
  try {
    const vars = isList
      ? { fieldsInfo: changed(fieldsInfo, step, values, was) }
      : { fieldsInfo: { ...fieldsInfo, form: values }, _base: { ...fieldsInfo, form: was } }
    const id = String(posted[Sent.id] ?? randomUUID())
    await run(server, setFieldsInfo, { token, id }, { vars: { object, ...vars } })
    if (isList) return undefined
    const { form = {} } = fieldsContentOf(caller, object).fieldsInfo ?? {}
    return { values: form, was: form, isSaved: true }
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    const { message: refused, now, code } = error
    // whoever was told what a colleague has written may keep his own; a row that is gone may be added again
    if (now) return { values, was: { ...was, ...(JSON.parse(now) as FormValues) }, refused }
    return { values, was: code === 'form.noRow' ? undefined : was, refused }
  }
}
