/**
 * Every card that the server or a page may name. Cards that show one content of an event or one message get that
 * object and whether it may be edited; editors, pickers and headers get their parameters only.
 */
const table: Record<string, { contents?: string; others?: string }> = {
  'apps/durationevent/cards/': {
    contents: `CtlRichContent CtlPopRichContent CtlTimeSectionContent CtlSubEventListContent
      CtlSubEventListContent_snapshot CtlSubEventContent CtlMeetingListContent CtlRequirementListContent CrdTagContent
      CrdEventCardDetail CrdConfirmList`,
    others: `CrdSendMessage CrdSendMessageTo CrdSubEventEditor CrdResultList CrdProjectEventTree CrdMemberManage
      CrdEventHeader_tag CrdEventHeader_snapshot CrdTitleBar CrdContentLinkAuth CrdSubEventListFilter CrdPopLineEditor
      CrdPopTextEditor CrdPopRichEditor CrdEventCardEditor CrdEventMoveExtra CrdEventRefeDlg CrdResultRefeDlg
      CrdSubItemListRefeDlg CrdEventToppedTagDlg CrdEventSettings`,
  },
  'apps/checkList/cards/': { contents: 'CrdCheckListContent', others: 'CrdCheckItemEditor' },
  'apps/calendar/cards/': { contents: 'CrdScheduleContent' },
  'apps/finance/cards/': { contents: 'CrdFeeContent CrdFinanceContent' },
  'apps/amount/cards/': { contents: 'CrdWorkload' },
  'apps/audit/cards/': { contents: 'CrdAuditContent CrdApproveContent' },
  'apps/customfield/cards/': { contents: 'CrdFieldsContent' },
  'apps/vote/cards/': { contents: 'CrdVote' },
  'apps/invitation/cards/': {
    contents: `CtlInvitationContent CtlInvitationCondition CtlInvitationRange CtlInvitationResult
      CtlInvitationSuggestion`,
  },
  'apps/message/cards/': {
    contents: `CrdMessageCard_event CrdMessageCard_buttons CrdMessageCard_buttonsWithLinks CrdMessageCard_links
      CrdMessageCard_options`,
    others: 'CrdRoomTitle',
  },
  'apps/auth/cards/': { others: 'CrdVerifyCaptcha' },
  'apps/user/dialogs/settings/': { others: 'CrdUnregister CrdTeamUnregister' },
}

export interface CardRow {
  /** the component's place, as `loadView` takes it */
  file: string
  showsContent: boolean
}

/** "CrdEventHeader_tag" is drawn by CrdEventHeaderTag; the rich content goes by two names. */
const componentOf = (name: string) =>
  name === 'CtlRichContent' ? 'CtlPopRichContent' : name.replace(/_(.)/g, (_, letter: string) => letter.toUpperCase())

const rows = new Map<string, CardRow>()
for (const [area, { contents = '', others = '' }] of Object.entries(table)) {
  for (const [names, showsContent] of [
    [contents, true],
    [others, false],
  ] as const)
    for (const name of names.match(/\w+/g) ?? [])
      rows.set(area + name, { file: `/pages/${area}${componentOf(name)}`, showsContent })
}

export const findCard = (viewPath: string) => rows.get(viewPath)
