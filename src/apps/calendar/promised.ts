/** The service runs these by their names, which stay as they are, odd spellings too. Nothing in the app does. */
export { delToDo, finishToDo, setToDo, unfinishToDo } from './schedule/actions'
export { addSchedule } from './schedule/creatingActions'
export { browseScheduleList, home, planEvent } from './schedule/openingActions'
