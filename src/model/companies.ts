import { bff } from './codes'

export const CompanyClass = { Application: 'kelbo.admin.company.MemberApply' } as const

export interface Company {
  idCode: string
  name: string
  createTime?: string
}

export interface Application {
  company: Pick<Company, 'idCode'>
  name: string
  department: string
  remark: string
}

/** Somebody of the applicant's name who belongs to the company under another number, of which only the end is told. */
export interface EarlierRegistration {
  idCode: string
  phone: string
}

/** What the code proves that is sent to that number. Its registration stands in the place of the number. */
export const REPLACE_MEMBER = '替换公司成员'

export const findCompanies = bff<{ companyName: string }, Company[]>(
  'kelbo.config.admin.company.bff.member.apply.getCompanyByName',
)
/** Answers a text for the applicant, or the registration that may be his. */
export const applyToCompany = bff<Application, EarlierRegistration | string>(
  'kelbo.config.admin.company.bff.member.apply.add',
)
export const replaceRegistration = bff<
  { fellowAux: { idCode: string; imageCode?: string }; captcha: string },
  { replaced: boolean; message: string }
>('kelbo.config.admin.company.bff.member.apply.replace')
export const applyDirectly = bff<Application>('kelbo.config.admin.company.bff.member.apply.addDirectly')

export const acceptApplication = bff<void>('kelbo.config.admin.company.bff.member.apply.accept')
export const denyApplication = bff<void>('kelbo.config.admin.company.bff.member.apply.deny')
