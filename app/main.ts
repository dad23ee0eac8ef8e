import { createApp } from 'vue'
import App from './App.vue'
import './theme.css'
import MallHome from '@/pages/shopMall/index.vue'
import { builtIn } from '@/shell/rest'
import { startStack } from '@/shell/stack'

builtIn.set('pages/shopMall/index', MallHome)
startStack()
createApp(App).mount('#phone')
