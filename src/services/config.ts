/** What the app is called, wherever it names itself. */
export const app = {
  name: 'Vantrel',
  version: '5.0.12',
  versionCode: 50012,
  description: '日程.沟通.管理',
  slogan: '让团队的每件事都有着落',
  contact: 'hello@vantrel.example',
  /** where people get the app, unless the server names another page */
  downloadPage: 'https://vantrel.example/app',
}

/** In milliseconds. */
export const networkTimeouts = {
  request: 60_000,
  connectSocket: 60_000,
  uploadFile: 600_000,
  downloadFile: 600_000,
}

export const loginPage = '/pages/apps/auth/pages/FrmLogin'
export const homePage = '/pages/apps/home/pages/FrmHome'

/** Web pages of our own, for the web view. */
const webPage = (name: string) => new URL(`static/html/${name}.html`, document.baseURI).href
export const agreementPage = () => webPage('agreement')
export const privacyPage = () => webPage('privacy')
