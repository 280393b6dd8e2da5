/** The service runs these by their names, which stay as they are, odd spellings too. Nothing in the app does. */
export { checkLogin, loginByVerify } from './login/actions'
