// The shared components on pages of their own, in the real page stack: #/lists, #/sheets and so on.
import '@/styles/tokens.css'
import '@/styles/base.css'
import { createApp, type Component } from 'vue'
import App from '@/App.vue'
import { runApplication } from '@/platform/application'
import { relaunch, setUpPages } from '@/platform/pages'

const pages = import.meta.glob<{ default: Component }>('./pages/*.vue')

setUpPages({
  findSettings: (route) => ({ route }),
  loadComponent: async (route) => (await pages[`./pages/${route.split('/').pop()}.vue`]!()).default,
  onFailure: (url, error) => console.error(url, error),
  onTopChange: () => {},
})
createApp(App).mount('#app')
const nothing = () => {}
const start = location.hash.slice(2) || 'lists'
runApplication({
  launch: nothing,
  show: nothing,
  hide: nothing,
  error: nothing,
  rejection: nothing,
  lastPageBack: nothing,
  exit: nothing,
})
void relaunch(`/${start}`)
