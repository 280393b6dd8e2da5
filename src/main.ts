import { createApp } from 'vue'
import App from './App.vue'
import { homePage } from './app/config'
import { pages } from './app/pages'
import { views } from './app/views'
import { registerPages, startPages, switchTab } from './kit/pages'
import './theme/theme.css'

registerPages(pages, views)
startPages()
createApp(App).mount('#app')

// Start-up: who is signed in decides which page comes first.
void switchTab(homePage)
