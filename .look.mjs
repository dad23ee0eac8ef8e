import { chromium } from '@playwright/test'
import { createHash } from 'node:crypto'
export const origin = process.env.ORIGIN ?? 'http://127.0.0.1:9181'
export const headers = (token='') => { const publicKey = String(Date.now()); return { token, publicKey, sign: createHash('md5').update('vlvr'+publicKey).digest('hex'), payUserSource: '1' } }
export async function api(token, verb, path, fields, json) {
  const q = json ? '' : '?' + new URLSearchParams(fields)
  const r = await fetch(origin + path + q, { method: verb, headers: { ...headers(token), ...(json ? {'Content-Type':'application/json'} : {}) }, body: json ? JSON.stringify(fields) : undefined })
  return r.json()
}
export const signIn = async (phone) => (await api('', 'POST', '/api/loginApi/appLogin', { phone, password: 'velvora1', loginType: 1 })).data
export const launch = () => chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--disable-quic'] })
export async function person(browser, user) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, hasTouch: true, isMobile: true, locale: 'zh-CN', timezoneId: 'Asia/Shanghai' })
  await context.addInitScript((user) => { if (!localStorage.getItem('state')) localStorage.setItem('state', JSON.stringify({ userInfo: user, sysLevel: user.sysLevel ?? '99', upCompanyId: user.companyId ?? '', popupFirst: 1 })) }, user)
  const page = await context.newPage()
  page.on('console', (m) => ['error','warning'].includes(m.type()) && console.log('  console:', m.text().slice(0, 300)))
  page.on('pageerror', (e) => console.log('  pageerror:', e.message.slice(0, 400)))
  return page
}
export const shot = (page, name) => page.screenshot({ path: `/tmp/goods-shots/${name}.png` })
