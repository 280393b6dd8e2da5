import { bff } from './codes'

/** One run of a drafting assistant, as the server keeps it. A field may be absent. */
export interface AIContext {
  idCode: string
  /** where the object stands in its project */
  path?: string
  title?: string
  /** the description, or the text to be written out */
  context?: string
  /** in which state that text was, so that nothing written since is replaced unasked */
  madeFrom?: string
  rootContext?: string
  taskTitle?: string
  taskContext?: string
  /** contents that may be referred to, and those that the user chose */
  contentLinks?: { idCode: string; title: string }[]
  selectedContentLinks?: { idCode: string }[]
  /** further wishes in free text, and some to choose from */
  addition?: string
  additionOptions?: string[]
  /** a project to follow: the result is a tree then */
  sample?: Sample | null
  resultMd?: string
  /** the JSON text of a `WbsNode` */
  resultJson?: string
}

export interface WbsNode {
  refId: string
  title: string
  subEvents?: WbsNode[]
}
export interface Sample {
  idCode: string
  title: string
}

/** What the user enters before a draft is made. */
export type DraftInputs = Partial<Pick<AIContext, 'title' | 'context' | 'selectedContentLinks' | 'addition' | 'sample'>>

/** The content in which the result stands now. */
interface Applied {
  idCode: string
}

const ai = 'kelbo.config.ai.bff'
/** A draft is made in steps: look, say what is wanted, have it written, correct it, apply it. `object` is the context. */
const steps = (kind: string, { generate = 'step2.genText', save = 'step2.saveText', apply = '' }) => ({
  genContext: bff<unknown, AIContext>(`${ai}.${kind}.step1.genContext`),
  saveContext: bff<DraftInputs & { idCode: string }>(`${ai}.${kind}.step1.saveContext`),
  generate: bff<unknown, string>(`${ai}.${kind}.${generate}`),
  saveResult: bff<{ idCode: string; resultMd?: string }>(`${ai}.${kind}.${save}`),
  apply: bff<unknown, Applied>(`${ai}.${kind}.${apply}`),
})
export const draftCodes = {
  wbs: steps('wbs', { apply: 'step3.genWbs' }),
  result: steps('result', { generate: 'step2.genMd', save: 'step2.saveMd', apply: 'step3.genResult' }),
  checkList: steps('checkList', { apply: 'step3.genCheckList' }),
}
export type DraftKind = keyof typeof draftCodes

/** The same steps after a sample. */
export const sampleCodes = {
  list: bff<{ keyword: string }, Sample[]>(`${ai}.sample.list`),
  generate: bff<unknown, string>(`${ai}.wbs.step2.sample.genJson`),
  saveResult: bff<{ idCode: string; resultJson?: string }>(`${ai}.wbs.step2.sample.saveJson`),
  apply: bff<unknown, Applied>(`${ai}.wbs.step3.sample.applyJson`),
}

interface PlanCall {
  object: { idCode: string }
  /** the titles of the chosen ones */
  tags: string[]
  userQuery: string
}
export const planCodes = {
  create: bff<{ object: { idCode: string }; text: string }, { idCode: string }>(`${ai}.plan.createPlanContext`),
  getTags: bff<PlanCall, { taglist: { title: string }[] }>(`${ai}.plan.getTags`),
  write: bff<PlanCall, { md: string }>(`${ai}.plan.planMd`),
  apply: bff<{ object: { idCode: string } }, Applied>(`${ai}.plan.applyingMd`),
}

export interface ReportEntry {
  idCode: string
  createTime: string
  /** absent in the entries of a context */
  resultMd?: string
}
export interface ReportContext extends AIContext {
  /** reports are also written by themselves, as `cron` says */
  timing?: boolean
  cron?: string
  cronOptions?: { name: string; cron: string }[]
  /** newest first; `resultMd` is the first one's */
  historyList?: ReportEntry[]
}
export const reportCodes = {
  genContext: bff<unknown, ReportContext>(`${ai}.report.step1.genContext`),
  saveContext: bff<Pick<ReportContext, 'idCode' | 'addition' | 'timing' | 'cron'>>(`${ai}.report.step1.saveContext`),
  write: bff<{ needSend: boolean }, ReportEntry>(`${ai}.report.step2.genReport`),
  get: bff<unknown, { resultMd: string }>(`${ai}.report.history.get`),
}
