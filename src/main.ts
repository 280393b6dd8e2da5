import './kit/older'
import { createApp } from 'vue'
import App from './App.vue'
import { pages } from '@/apps/pages'
import { launch } from '@/start/startup'
import { followAddress, noteAddress } from '@/start/startupAddress'
import { noteShareLink } from '@/start/startupShare'
import { aliases, views } from '@/apps/views'
import { keepPageSize } from './kit/enlarging'
import { keepFocusNear } from './kit/focusNear'
import { tellOfFullFields } from './kit/fullFields'
import { pressByKeys } from './kit/keys'
import { followMouse } from './kit/mouse'
import { registerPages, startPages } from './kit/pages'
import { running } from './services/running'
import './theme/theme.css'
import './theme/highContrast.css'

keepPageSize()
followMouse()
pressByKeys()
keepFocusNear()
tellOfFullFields()
registerPages(pages, views, aliases)
noteAddress()
noteShareLink()
startPages(followAddress)
running.init()
// before the first drawing, which then shows the first page at once
void launch()
createApp(App).mount('#app')
