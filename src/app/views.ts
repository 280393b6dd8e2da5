import FrmLogin from '@/pages/apps/auth/pages/FrmLogin.vue'

const login = '/src/pages/apps/auth/pages/FrmLogin.vue'

/**
 * Pages, dialogs and cards are found by their place; each is loaded when it is first shown. The login page is small and
 * comes with the app, since a newcomer waits for nothing else.
 */
export const views = {
  ...import.meta.glob(['/src/pages/apps/**/{pages,dialogs,cards}/**/*.vue', '!**/auth/pages/FrmLogin.vue']),
  [login]: async () => ({ default: FrmLogin }),
}
