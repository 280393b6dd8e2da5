/** Values that the client and the team server agree on. */
import { ThingClass } from './things'

export const FunctionType = { Bl: 1, Bff: 2, Client: 3 } as const

/** View groups: which page shows an object. */
export const GroupSovv = {
  detailPage: 'detailPage',
  detailPage_redirect: 'detailPage_redirect',
  listPage: 'listPage',
} as const

/** Action groups: which menu or bar an object's actions are asked for. */
export const GroupSovf = {
  menu: 'menu',
  menu_sub: 'menu.sub',
  menu_tpl: 'menu.tpl',
  option: 'option',
  option_filter: 'option.filter',
  /** what a line of a list offers for its event */
  option_sub: 'option.sub',
  cmd: 'cmd',
} as const

/** Order bases of the menu items that a component adds to the server's. */
export const MenuOrder = { customStart: 10_000, customEnd: 20_000 } as const

/** What an executed action asks of the page that shows it. */
export const Operation = { REFRESH: 'refresh', RETURN: 'return' } as const
export const ResultStatus = { OK: 'OK' } as const
export const RouteType = { navigateTo: 'navigateTo', redirectTo: 'redirectTo', openMP: 'openMP' } as const
export const ApiVersion = { template: 'v1', activity: 'v1', func: 'v1' } as const

export const RETURNCODE_SUCCESS = 'SUCCESS'
export const FieldName_returnCode = 'returnCode'
export const FieldName_returnContent = 'returnContent'
export const FieldName_result = 'result'

export const PushType_Message_New = 'message.new'
export const PushType_Message_Read = 'message.read'
export const PushType_Message_ClassCodes = 'message.classCodes'
export const PushType_Notice_New = 'notice.new'
/** a workspace or a group isn't as it was; nobody is told anything */
export const PushType_Changed = 'object.changed'
export const PushCode_auth_logout = 'auth.logout'

export const ErrorCodes = {
  ERROR_NOT_ENOUGH_SPACE: 'osm.notEnoughSpace',
  /** the token names no session, or one that was ended */
  ERROR_NOT_LOGGED_IN: 'auth.notLoggedIn',
} as const

/** Names of global settings. */
export const MAX_FILE_SIZE_KEY = 'maxFileSize'
export const MAX_MEMBER_COUNT_KEY = 'maxMemberCount'
export const NEEDIMAGECODE_KEY = 'needImageCode'

/** The messages that are a thing, with their signs. */
export const Icon_message = [
  { classCode: ThingClass.Task, icon: 'ea03' },
  { classCode: ThingClass.Feedback, icon: 'e6b9' },
  { classCode: ThingClass.Schedule, icon: 'ea01' },
]
/** Marks an answer to a task as what is handed in for it. */
export const MessageType_Feedback = 'message.feedback'
