/** The service runs these by their names, which stay as they are, odd spellings too. Nothing in the app does. */
export { replyToMessage, submitToMessage } from './cards/actions'
export { addTopicMember, delTopicMember, enterChildTopic, manage, setTopic } from './groups/actions'
export { getRedDot, getTopicPrivate, home, readInbox, readMessage, topInbox, untopInbox } from './inbox/actions'
export { blockMessage, forwardAsTask } from './room/actions'
export { sendMessage } from './writing/actions'
