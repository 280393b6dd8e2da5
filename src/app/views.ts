/*
 * Turns an address into a function that loads its component, so that nothing but the login page is
 * fetched before it is asked for. `FrmLogin` is imported at once and wrapped as `{ default:
 * FrmLogin }`, which gives its loader the same result as a dynamic import. An address may be known
 * and still have no loader: the `invitation` cards are `undefined`, so finding the key isn't
 * enough to call it. Former addresses aren't keys of `views`; they go through `aliases` first, in
 * a single step, since `satisfies` demands that each target is a key of `views`. The address types
 * at the end are derived from both tables.
 */
import FrmLogin from '@/pages/apps/auth/pages/FrmLogin.vue'

/**
 * Every page, dialog and card by its address, which callers and the server write with "apps/" before it. What stands at
 * an address loads when it is first shown. The login page is small and comes with the app, since a newcomer waits for
 * nothing else.
 */
export const views = {
  'amount/cards/CrdWorkload': () => import('@/pages/apps/amount/cards/CrdWorkload.vue'),

  'attendance/dialogs/DlgPrompt': () => import('@/pages/apps/attendance/dialogs/DlgPrompt.vue'),
  'attendance/pages/FrmOffice': () => import('@/pages/apps/attendance/pages/FrmOffice.vue'),
  'attendance/pages/FrmOuter': () => import('@/pages/apps/attendance/pages/FrmOuter.vue'),
  'attendance/pages/FrmToFix': () => import('@/pages/apps/attendance/pages/FrmToFix.vue'),

  'audit/cards/CrdApproveContent': () => import('@/pages/apps/audit/cards/CrdApproveContent.vue'),
  'audit/cards/CrdAuditContent': () => import('@/pages/apps/audit/cards/CrdAuditContent.vue'),
  'audit/dialogs/DlgApprovingList': () => import('@/pages/apps/audit/dialogs/DlgApprovingList.vue'),

  'auth/cards/CrdVerifyCaptcha': () => import('@/pages/apps/auth/cards/CrdVerifyCaptcha.vue'),
  'auth/pages/FrmAgreement': () => import('@/pages/apps/auth/pages/FrmAgreement.vue'),
  'auth/pages/FrmAuth': () => import('@/pages/apps/auth/pages/FrmAuth.vue'),
  'auth/pages/FrmCheckCaptcha': () => import('@/pages/apps/auth/pages/FrmCheckCaptcha.vue'),
  'auth/pages/FrmDownload': () => import('@/pages/apps/auth/pages/FrmDownload.vue'),
  'auth/pages/FrmForget': () => import('@/pages/apps/auth/pages/FrmForget.vue'),
  'auth/pages/FrmGetPassword': () => import('@/pages/apps/auth/pages/FrmGetPassword.vue'),
  'auth/pages/FrmLogin': async () => ({ default: FrmLogin }),
  'auth/pages/FrmModifyName': () => import('@/pages/apps/auth/pages/FrmModifyName.vue'),
  'auth/pages/FrmOther': () => import('@/pages/apps/auth/pages/FrmOther.vue'),
  'auth/pages/FrmRegister': () => import('@/pages/apps/auth/pages/FrmRegister.vue'),
  'auth/pages/FrmRootUrl': () => import('@/pages/apps/auth/pages/FrmRootUrl.vue'),
  'auth/pages/FrmScanLogin': () => import('@/pages/apps/auth/pages/FrmScanLogin.vue'),

  'calendar/cards/CrdScheduleContent': () => import('@/pages/apps/calendar/cards/CrdScheduleContent.vue'),
  'calendar/dialogs/DlgDateBetween': () => import('@/pages/apps/calendar/dialogs/DlgDateBetween.vue'),
  'calendar/dialogs/DlgScheduleContent': () => import('@/pages/apps/calendar/dialogs/DlgScheduleContent.vue'),
  'calendar/pages/DlgCalendarList': () => import('@/pages/apps/calendar/pages/DlgCalendarList.vue'),
  'calendar/pages/DlgDayCalendar': () => import('@/pages/apps/calendar/pages/DlgDayCalendar.vue'),
  'calendar/pages/DlgNewSchedule': () => import('@/pages/apps/calendar/pages/DlgNewSchedule.vue'),
  'calendar/pages/FrmScheduleDetail': () => import('@/pages/apps/calendar/pages/FrmScheduleDetail.vue'),
  'calendar/pages/FrmScheduleToDo': () => import('@/pages/apps/calendar/pages/FrmScheduleToDo.vue'),
  'calendar/pages/FrmWeekCalendar': () => import('@/pages/apps/calendar/pages/FrmWeekCalendar.vue'),

  'checkList/cards/CrdCheckItemEditor': () => import('@/pages/apps/checkList/cards/CrdCheckItemEditor.vue'),
  'checkList/cards/CrdCheckListContent': () => import('@/pages/apps/checkList/cards/CrdCheckListContent.vue'),

  'common/dialogs/DlgDocViewer': () => import('@/pages/apps/common/dialogs/DlgDocViewer.vue'),
  'common/dialogs/DlgImageGrid': () => import('@/pages/apps/common/dialogs/DlgImageGrid.vue'),
  'common/dialogs/DlgObjectLink_url': () => import('@/pages/apps/common/dialogs/DlgObjectLink_url.vue'),
  'common/dialogs/DlgObjectLink_video': () => import('@/pages/apps/common/dialogs/DlgObjectLink_video.vue'),
  'common/dialogs/DlgSetIcon': () => import('@/pages/apps/common/dialogs/DlgSetIcon.vue'),
  'common/pages/FrmAIChat': () => import('@/pages/apps/common/pages/FrmAIChat.vue'),
  'common/pages/FrmSelectIxdNode': () => import('@/pages/apps/common/pages/FrmSelectIxdNode.vue'),
  'common/pages/FrmWebView': () => import('@/pages/apps/common/pages/FrmWebView.vue'),

  'customfield/cards/CrdFieldsContent': () => import('@/pages/apps/customfield/cards/CrdFieldsContent.vue'),
  'customfield/dialogs/DlgFieldDefineGroup': () => import('@/pages/apps/customfield/dialogs/DlgFieldDefineGroup.vue'),

  'durationevent/cards/CrdConfirmList': () => import('@/pages/apps/durationevent/cards/CrdConfirmList.vue'),
  'durationevent/cards/CrdContentLinkAuth': () => import('@/pages/apps/durationevent/cards/CrdContentLinkAuth.vue'),
  'durationevent/cards/CrdEventCardDetail': () => import('@/pages/apps/durationevent/cards/CrdEventCardDetail.vue'),
  'durationevent/cards/CrdEventCardEditor': () => import('@/pages/apps/durationevent/cards/CrdEventCardEditor.vue'),
  'durationevent/cards/CrdEventHeader_snapshot': () =>
    import('@/pages/apps/durationevent/cards/CrdEventHeaderSnapshot.vue'),
  'durationevent/cards/CrdEventHeader_tag': () => import('@/pages/apps/durationevent/cards/CrdEventHeaderTag.vue'),
  'durationevent/cards/CrdEventMoveExtra': () => import('@/pages/apps/durationevent/cards/CrdEventMoveExtra.vue'),
  'durationevent/cards/CrdEventRefeDlg': () => import('@/pages/apps/durationevent/cards/CrdEventRefeDlg.vue'),
  'durationevent/cards/CrdEventSettings': () => import('@/pages/apps/durationevent/cards/CrdEventSettings.vue'),
  'durationevent/cards/CrdEventToppedTagDlg': () => import('@/pages/apps/durationevent/cards/CrdEventToppedTagDlg.vue'),
  'durationevent/cards/CrdMemberManage': () => import('@/pages/apps/durationevent/cards/CrdMemberManage.vue'),
  'durationevent/cards/CrdPopLineEditor': () => import('@/pages/apps/durationevent/cards/CrdPopLineEditor.vue'),
  'durationevent/cards/CrdPopRichEditor': () => import('@/pages/apps/durationevent/cards/CrdPopRichEditor.vue'),
  'durationevent/cards/CrdPopTextEditor': () => import('@/pages/apps/durationevent/cards/CrdPopTextEditor.vue'),
  'durationevent/cards/CrdProjectEventTree': () => import('@/pages/apps/durationevent/cards/CrdProjectEventTree.vue'),
  'durationevent/cards/CrdResultList': () => import('@/pages/apps/durationevent/cards/CrdResultList.vue'),
  'durationevent/cards/CrdResultRefeDlg': () => import('@/pages/apps/durationevent/cards/CrdResultRefeDlg.vue'),
  'durationevent/cards/CrdSendMessage': () => import('@/pages/apps/durationevent/cards/CrdSendMessage.vue'),
  'durationevent/cards/CrdSendMessageTo': () => import('@/pages/apps/durationevent/cards/CrdSendMessageTo.vue'),
  'durationevent/cards/CrdSubEventEditor': () => import('@/pages/apps/durationevent/cards/CrdSubEventEditor.vue'),
  'durationevent/cards/CrdSubEventListFilter': () =>
    import('@/pages/apps/durationevent/cards/CrdSubEventListFilter.vue'),
  'durationevent/cards/CrdSubItemListRefeDlg': () =>
    import('@/pages/apps/durationevent/cards/CrdSubItemListRefeDlg.vue'),
  'durationevent/cards/CrdTagContent': () => import('@/pages/apps/durationevent/cards/CrdTagContent.vue'),
  'durationevent/cards/CrdTitleBar': () => import('@/pages/apps/durationevent/cards/CrdTitleBar.vue'),
  'durationevent/cards/CtlMeetingListContent': () =>
    import('@/pages/apps/durationevent/cards/CtlMeetingListContent.vue'),
  'durationevent/cards/CtlPopRichContent': () => import('@/pages/apps/durationevent/cards/CtlPopRichContent.vue'),
  'durationevent/cards/CtlRequirementListContent': () =>
    import('@/pages/apps/durationevent/cards/CtlRequirementListContent.vue'),
  'durationevent/cards/CtlRichContent': () => import('@/pages/apps/durationevent/cards/CtlPopRichContent.vue'),
  'durationevent/cards/CtlSubEventContent': () => import('@/pages/apps/durationevent/cards/CtlSubEventContent.vue'),
  'durationevent/cards/CtlSubEventListContent': () =>
    import('@/pages/apps/durationevent/cards/CtlSubEventListContent.vue'),
  'durationevent/cards/CtlSubEventListContent_snapshot': () =>
    import('@/pages/apps/durationevent/cards/CtlSubEventListContentSnapshot.vue'),
  'durationevent/cards/CtlTimeSectionContent': () =>
    import('@/pages/apps/durationevent/cards/CtlTimeSectionContent.vue'),
  'durationevent/dialogs/DlgAICheckListEditor': () =>
    import('@/pages/apps/durationevent/dialogs/DlgAICheckListEditor.vue'),
  'durationevent/dialogs/DlgAIPlanEditor': () => import('@/pages/apps/durationevent/dialogs/DlgAIPlanEditor.vue'),
  'durationevent/dialogs/DlgAIReportEditor': () => import('@/pages/apps/durationevent/dialogs/DlgAIReportEditor.vue'),
  'durationevent/dialogs/DlgAIResultEditor': () => import('@/pages/apps/durationevent/dialogs/DlgAIResultEditor.vue'),
  'durationevent/dialogs/DlgAIWbsEditor': () => import('@/pages/apps/durationevent/dialogs/DlgAIWbsEditor.vue'),
  'durationevent/dialogs/DlgApplyTemplate': () => import('@/pages/apps/durationevent/dialogs/DlgApplyTemplate.vue'),
  'durationevent/dialogs/DlgAuxTaggedDEvents': () =>
    import('@/pages/apps/durationevent/dialogs/DlgAuxTaggedDEvents.vue'),
  'durationevent/dialogs/DlgContentEditor': () => import('@/pages/apps/durationevent/dialogs/DlgContentEditor.vue'),
  'durationevent/dialogs/DlgDEventQRCode': () => import('@/pages/apps/durationevent/dialogs/DlgDEventQRCode.vue'),
  'durationevent/dialogs/DlgEventCardEditor': () => import('@/pages/apps/durationevent/dialogs/DlgEventCardEditor.vue'),
  'durationevent/dialogs/DlgEventDraftList': () => import('@/pages/apps/durationevent/dialogs/DlgEventDraftList.vue'),
  'durationevent/dialogs/DlgEventMembers': () => import('@/pages/apps/durationevent/dialogs/DlgEventMembers.vue'),
  'durationevent/dialogs/DlgEventMoveExtra': () => import('@/pages/apps/durationevent/dialogs/DlgEventMoveExtra.vue'),
  'durationevent/dialogs/DlgEventRefe': () => import('@/pages/apps/durationevent/dialogs/DlgEventRefe.vue'),
  'durationevent/dialogs/DlgEventTagGroup': () => import('@/pages/apps/durationevent/dialogs/DlgEventTagGroup.vue'),
  'durationevent/dialogs/DlgFeedback': () => import('@/pages/apps/durationevent/dialogs/DlgFeedback.vue'),
  'durationevent/dialogs/DlgLogList': () => import('@/pages/apps/durationevent/dialogs/DlgLogList.vue'),
  'durationevent/dialogs/DlgManageMembers': () => import('@/pages/apps/durationevent/dialogs/DlgManageMembers.vue'),
  'durationevent/dialogs/DlgRecentAttachments': () =>
    import('@/pages/apps/durationevent/dialogs/DlgRecentAttachments.vue'),
  'durationevent/dialogs/DlgRecentDEvents': () => import('@/pages/apps/durationevent/dialogs/DlgRecentDEvents.vue'),
  'durationevent/dialogs/DlgRichEditor': () => import('@/pages/apps/durationevent/dialogs/DlgRichEditor.vue'),
  'durationevent/dialogs/DlgSaveTemplate': () => import('@/pages/apps/durationevent/dialogs/DlgSaveTemplate.vue'),
  'durationevent/dialogs/DlgSelectAttachments': () =>
    import('@/pages/apps/durationevent/dialogs/DlgSelectAttachments.vue'),
  'durationevent/dialogs/DlgSelectSample': () => import('@/pages/apps/durationevent/dialogs/DlgSelectSample.vue'),
  'durationevent/dialogs/DlgSelectTemplate': () => import('@/pages/apps/durationevent/dialogs/DlgSelectTemplate.vue'),
  'durationevent/dialogs/DlgSetListOrder': () => import('@/pages/apps/durationevent/dialogs/DlgSetListOrder.vue'),
  'durationevent/dialogs/DlgSetPreEvents': () => import('@/pages/apps/durationevent/dialogs/DlgSetPreEvents.vue'),
  'durationevent/dialogs/DlgShowTemplate': () => import('@/pages/apps/durationevent/dialogs/DlgShowTemplate.vue'),
  'durationevent/dialogs/DlgShowTemplateInfo': () =>
    import('@/pages/apps/durationevent/dialogs/DlgShowTemplateInfo.vue'),
  'durationevent/dialogs/DlgSnapshotList': () => import('@/pages/apps/durationevent/dialogs/DlgSnapshotList.vue'),
  'durationevent/dialogs/DlgTemplateInfoEdit': () =>
    import('@/pages/apps/durationevent/dialogs/DlgTemplateInfoEdit.vue'),
  'durationevent/dialogs/media/DlgVideo': () => import('@/pages/apps/durationevent/dialogs/media/DlgVideo.vue'),
  'durationevent/dialogs/media/DlgVoice': () => import('@/pages/apps/durationevent/dialogs/media/DlgVoice.vue'),
  'durationevent/pages/FrmConfirmedEventList': () =>
    import('@/pages/apps/durationevent/pages/FrmConfirmedEventList.vue'),
  'durationevent/pages/FrmDEventAuxList': () => import('@/pages/apps/durationevent/pages/FrmDEventAuxList.vue'),
  'durationevent/pages/FrmDEventContentLink': () => import('@/pages/apps/durationevent/pages/FrmDEventContentLink.vue'),
  'durationevent/pages/FrmDEventsOfRelated': () => import('@/pages/apps/durationevent/pages/FrmDEventsOfRelated.vue'),
  'durationevent/pages/FrmDEventStructure': () => import('@/pages/apps/durationevent/pages/FrmDEventStructure.vue'),
  'durationevent/pages/FrmEventConfirmedList': () =>
    import('@/pages/apps/durationevent/pages/FrmEventConfirmedList.vue'),
  'durationevent/pages/FrmEventDetail': () => import('@/pages/apps/durationevent/pages/FrmEventDetail.vue'),
  'durationevent/pages/FrmEventList': () => import('@/pages/apps/durationevent/pages/FrmEventList.vue'),
  'durationevent/pages/FrmGuideBookCenter': () => import('@/pages/apps/durationevent/pages/FrmGuideBookCenter.vue'),
  'durationevent/pages/FrmMessageContentLink': () =>
    import('@/pages/apps/durationevent/pages/FrmMessageContentLink.vue'),
  'durationevent/pages/FrmProjectList': () => import('@/pages/apps/durationevent/pages/FrmProjectList.vue'),
  'durationevent/pages/FrmSelectTemplate': () => import('@/pages/apps/durationevent/pages/FrmSelectTemplate.vue'),
  'durationevent/pages/FrmSnapshotDetail': () => import('@/pages/apps/durationevent/pages/FrmSnapshotDetail.vue'),
  'durationevent/pages/FrmTemplateCenter': () => import('@/pages/apps/durationevent/pages/FrmTemplateCenter.vue'),
  'durationevent/pages/FrmTemplateMarket': () => import('@/pages/apps/durationevent/pages/FrmTemplateMarket.vue'),

  'finance/cards/CrdFeeContent': () => import('@/pages/apps/finance/cards/CrdFeeContent.vue'),
  'finance/cards/CrdFinanceContent': () => import('@/pages/apps/finance/cards/CrdFinanceContent.vue'),
  'finance/dialogs/DlgBudget': () => import('@/pages/apps/finance/dialogs/DlgBudget.vue'),
  'finance/dialogs/DlgFinanceDetail': () => import('@/pages/apps/finance/dialogs/DlgFinanceDetail.vue'),
  'finance/dialogs/DlgFinanceDetailEdit': () => import('@/pages/apps/finance/dialogs/DlgFinanceDetailEdit.vue'),

  'home/pages/FrmConferenceList': () => import('@/pages/apps/home/pages/FrmConferenceList.vue'),
  'home/pages/FrmHome': () => import('@/pages/apps/home/pages/FrmHome.vue'),
  'home/pages/FrmHomeDefault': () => import('@/pages/apps/home/pages/FrmHomeDefault.vue'),
  'home/pages/FrmOverview': () => import('@/pages/apps/home/pages/FrmOverview.vue'),

  // the service names these, and nobody draws them
  'invitation/cards/CtlInvitationCondition': undefined,
  'invitation/cards/CtlInvitationContent': undefined,
  'invitation/cards/CtlInvitationRange': undefined,
  'invitation/cards/CtlInvitationResult': undefined,
  'invitation/cards/CtlInvitationSuggestion': undefined,

  'message/cards/CrdMessageCard_buttons': () => import('@/pages/apps/message/cards/CrdMessageCardButtons.vue'),
  'message/cards/CrdMessageCard_buttonsWithLinks': () =>
    import('@/pages/apps/message/cards/CrdMessageCardButtonsWithLinks.vue'),
  'message/cards/CrdMessageCard_event': () => import('@/pages/apps/message/cards/CrdMessageCardEvent.vue'),
  'message/cards/CrdMessageCard_links': () => import('@/pages/apps/message/cards/CrdMessageCardLinks.vue'),
  'message/cards/CrdMessageCard_options': () => import('@/pages/apps/message/cards/CrdMessageCardOptions.vue'),
  'message/cards/CrdRoomTitle': () => import('@/pages/apps/message/cards/CrdRoomTitle.vue'),
  'message/dialogs/DlgMessageNoticeList': () => import('@/pages/apps/message/dialogs/DlgMessageNoticeList.vue'),
  'message/dialogs/DlgNewTopic': () => import('@/pages/apps/message/dialogs/DlgNewTopic.vue'),
  'message/dialogs/DlgPreMessageList': () => import('@/pages/apps/message/dialogs/DlgPreMessageList.vue'),
  'message/dialogs/DlgRelatedTos': () => import('@/pages/apps/message/dialogs/DlgRelatedTos.vue'),
  'message/dialogs/DlgSelectChildTopic': () => import('@/pages/apps/message/dialogs/DlgSelectChildTopic.vue'),
  'message/dialogs/DlgSelectTask': () => import('@/pages/apps/message/dialogs/DlgSelectTask.vue'),
  'message/dialogs/DlgSelectTeam': () => import('@/pages/apps/message/dialogs/DlgSelectTeam.vue'),
  'message/dialogs/DlgSelectTopic': () => import('@/pages/apps/message/dialogs/DlgSelectTopic.vue'),
  'message/dialogs/DlgSetTopicTitle': () => import('@/pages/apps/message/dialogs/DlgSetTopicTitle.vue'),
  'message/pages/FrmMessageList': () => import('@/pages/apps/message/pages/FrmMessageList.vue'),
  'message/pages/FrmMessageRoom': () => import('@/pages/apps/message/pages/FrmMessageRoom.vue'),
  'message/pages/FrmMessageRoom2': () => import('@/pages/apps/message/pages/FrmMessageRoom2.vue'),
  'message/pages/manage/FrmMemberInfo': () => import('@/pages/apps/message/pages/manage/FrmMemberInfo.vue'),
  'message/pages/manage/FrmRoomManage': () => import('@/pages/apps/message/pages/manage/FrmRoomManage.vue'),

  'osm/pages/FrmAttachment': () => import('@/pages/apps/osm/pages/FrmAttachment.vue'),
  'osm/pages/FrmQuotaCenter': () => import('@/pages/apps/osm/pages/FrmQuotaCenter.vue'),

  'user/dialogs/DlgAclManage': () => import('@/pages/apps/user/dialogs/DlgAclManage.vue'),
  'user/dialogs/DlgCacheManage': () => import('@/pages/apps/user/dialogs/DlgCacheManage.vue'),
  'user/dialogs/DlgConfirmApply': () => import('@/pages/apps/user/dialogs/DlgConfirmApply.vue'),
  'user/dialogs/DlgGeneralSelectMember': () => import('@/pages/apps/user/dialogs/DlgGeneralSelectMember.vue'),
  'user/dialogs/DlgKnowledgeTeamInfo': () => import('@/pages/apps/user/dialogs/DlgKnowledgeTeamInfo.vue'),
  'user/dialogs/DlgManageTeamMember': () => import('@/pages/apps/user/dialogs/DlgManageTeamMember.vue'),
  'user/dialogs/DlgRegisterTeam': () => import('@/pages/apps/user/dialogs/DlgRegisterTeam.vue'),
  'user/dialogs/DlgSelectCompany': () => import('@/pages/apps/user/dialogs/DlgSelectCompany.vue'),
  'user/dialogs/DlgSelectContactList': () => import('@/pages/apps/user/dialogs/DlgSelectContactList.vue'),
  'user/dialogs/DlgSelectContactTree': () => import('@/pages/apps/user/dialogs/DlgSelectContactTree.vue'),
  'user/dialogs/DlgSelectEventMember': () => import('@/pages/apps/user/dialogs/DlgSelectEventMember.vue'),
  'user/dialogs/DlgSelectFriendMember': () => import('@/pages/apps/user/dialogs/DlgSelectFriendMember.vue'),
  'user/dialogs/DlgSelectMember': () => import('@/pages/apps/user/dialogs/DlgSelectMember.vue'),
  'user/dialogs/DlgSelectTeamMember': () => import('@/pages/apps/user/dialogs/DlgSelectTeamMember.vue'),
  'user/dialogs/DlgSelectTopicMember': () => import('@/pages/apps/user/dialogs/DlgSelectTopicMember.vue'),
  'user/dialogs/DlgUserInfo': () => import('@/pages/apps/user/dialogs/DlgUserInfo.vue'),
  'user/dialogs/settings/CrdTeamUnregister': () => import('@/pages/apps/user/dialogs/settings/CrdTeamUnregister.vue'),
  'user/dialogs/settings/CrdUnregister': () => import('@/pages/apps/user/dialogs/settings/CrdUnregister.vue'),
  'user/dialogs/settings/DlgShareSettings': () => import('@/pages/apps/user/dialogs/settings/DlgShareSettings.vue'),
  'user/dialogs/settings/DlgSystemSettings': () => import('@/pages/apps/user/dialogs/settings/DlgSystemSettings.vue'),
  'user/pages/friend/DlgAvatar': () => import('@/pages/apps/user/pages/friend/DlgAvatar.vue'),
  'user/pages/friend/DlgMyQRCode': () => import('@/pages/apps/user/pages/friend/DlgMyQRCode.vue'),
  'user/pages/friend/FrmAddFriend': () => import('@/pages/apps/user/pages/friend/FrmAddFriend.vue'),
  'user/pages/friend/FrmContacts': () => import('@/pages/apps/user/pages/friend/FrmContacts.vue'),
  'user/pages/friend/FrmFriendInfo': () => import('@/pages/apps/user/pages/friend/FrmFriendInfo.vue'),
  'user/pages/friend/FrmFriends': () => import('@/pages/apps/user/pages/friend/FrmFriends.vue'),
  'user/pages/friend/FrmFriendsRequest': () => import('@/pages/apps/user/pages/friend/FrmFriendsRequest.vue'),
  'user/pages/friend/FrmFriendsVerify': () => import('@/pages/apps/user/pages/friend/FrmFriendsVerify.vue'),
  'user/pages/FrmAbout': () => import('@/pages/apps/user/pages/FrmAbout.vue'),
  'user/pages/FrmKnowledgeCenter': () => import('@/pages/apps/user/pages/FrmKnowledgeCenter.vue'),
  'user/pages/FrmMineC': () => import('@/pages/apps/user/pages/FrmMineC.vue'),
  'user/pages/FrmSearch': () => import('@/pages/apps/user/pages/FrmSearch.vue'),

  'vote/cards/CrdVote': () => import('@/pages/apps/vote/cards/CrdVote.vue'),
  'vote/dialogs/DlgVoteSettings': () => import('@/pages/apps/vote/dialogs/DlgVoteSettings.vue'),
}

/** Former addresses, which menus and links of the service may still name, and what stands there now. */
export const aliases = {
  'user/dialogs/DlgFaceImage': 'user/pages/friend/DlgAvatar',
  'user/dialogs/settings/DlgUserSettings': 'user/dialogs/DlgUserInfo',
  'user/pages/FrmProfile': 'user/pages/FrmMineC',
  'user/pages/FrmSetting': 'user/pages/FrmMineC',
} satisfies Record<string, keyof typeof views>

/**
 * Matches by the start of a name after a slash, not by the folder:
 * `user/dialogs/settings/CrdUnregister` counts as a card although it lies among the dialogs, and a
 * file in a `cards` folder named otherwise would count as a page. `Exclude` tests each address by
 * itself, so `vote/cards/CrdVote` drops out while `vote/dialogs/DlgVoteSettings` and the former
 * `user/pages/FrmProfile` stay. This works only while both tables keep their literal keys: if
 * `aliases` were annotated as a `Record<string, …>` instead of checked with `satisfies`, the union
 * would widen to `string` and any address would pass.
 */
type CardAddress = `${string}/${'Crd' | 'Ctl'}${string}`
/** What the page table says of each page and dialog, under its present and its former addresses. */
export type PageAddress = Exclude<keyof typeof views | keyof typeof aliases, CardAddress>
