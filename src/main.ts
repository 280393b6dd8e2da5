import { createApp } from 'vue'
import App from './App.vue'
import { pages } from './app/pages'
import { launch } from './app/startup'
import { aliases, views } from './app/views'
import { registerPages, startPages } from './kit/pages'
import { $utils } from './services'
import './theme/theme.css'

registerPages(pages, views, aliases)
startPages()
$utils.init()
// before the first drawing, which then shows the first page at once
void launch()
createApp(App).mount('#app')
