import { createApp } from 'vue'
import App from './App.vue'
import './theme.css'
import { startStack } from '@/shell/stack'

startStack()
createApp(App).mount('#phone')
