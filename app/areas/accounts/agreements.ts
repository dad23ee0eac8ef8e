import { openScreen } from '@/shell/stack'
import { config } from '@/shell/config'

const pages = { service: 'agreement.html', privacy: 'privacy.html' }

/** `fresh` keeps an old copy from being shown. */
export function openAgreement(type: keyof typeof pages, { fresh = false } = {}) {
  const url = `${config.siteUrl}/${pages[type]}${fresh ? `?time=${Date.now()}` : ''}`
  openScreen('pages/webview', { url, type })
}
