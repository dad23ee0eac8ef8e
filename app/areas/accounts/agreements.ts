import { openScreen } from '@/shell/stack'
import { config } from '@/shell/config'

/** "1" the service agreement, "2" the privacy policy. */
export type AgreementType = 1 | 2

const pages = { 1: 'agreement.html', 2: 'privacy.html' }

/** `fresh` keeps an old copy from being shown. */
export function openAgreement(type: AgreementType, { fresh = false } = {}) {
  const url = `${config.siteUrl}/${pages[type]}${fresh ? `?time=${Date.now()}` : ''}`
  openScreen('pages/webview', { url, type })
}
