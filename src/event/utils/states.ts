/** How far an event is loaded. The detail page passes through the negative ones in this order. */
export const loadStates = {
  LOADSTATE_EVENT_EMPTY: 0,
  LOADSTATE_EVENT_LOADING: -1,
  LOADSTATE_EVENT_LOADING_SELF: -2,
  LOADSTATE_EVENT_LOADING_AUTH: -3,
  LOADSTATE_EVENT_LOADING_MEMBER: -4,
  LOADSTATE_EVENT_LOADING_CONTENT: -5,
  LOADSTATE_EVENT_LOADING_SUBEVENT: -6,
  LOADSTATE_EVENT_LOADED: 1,
  /** a stored copy is shown, or the server is still at work on the event */
  LOADSTATE_EVENT_CHECKING: 2,
  LOADSTATE_EVENT_UPLOADING: 3,
  LOADSTATE_CONTENT_EMPTY: 0,
  LOADSTATE_CONTENT_LOADED: 1,
  /** shown from an earlier visit, and asked for anew */
  LOADSTATE_CONTENT_STORED: 2,
} as const

/** What an event page reports to the page that opened it. */
export const changeModes = {
  CHANGEMODE_NONE: 0,
  CHANGEMODE_MODIFY: 1,
  CHANGEMODE_SETROOT: 2,
  CHANGEMODE_DELETE: 99,
} as const
