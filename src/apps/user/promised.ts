/** The service runs these by their names, which stay as they are, odd spellings too. Nothing in the app does. */
export { modFriend, refreshFriends } from './partners/actions'
export { unregister } from './profile/actions'
export { refreshTeams } from './teams/actions'
export { showDelTeamMembers } from './teams/dialogActions'
export { cancleInvitation, getInvitations } from './teams/invitationActions'
export { addTeamMembers } from './teams/memberActions'
