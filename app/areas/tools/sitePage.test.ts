/*
 * Tries `isSitePage` on a true page of the site and on addresses that merely resemble one: another
 * host, a name before `@`, a longer folder name, or dots that climb out.
 */
import { expect, test } from 'vitest'
import { isSitePage } from './sitePage'

const site = 'https://shop.example/static/site'

test.each([
  [`${site}/agreement.html?time=1`, true],
  ['https://elsewhere.example/static/site/agreement.html', false],
  ['https://shop.example@elsewhere.example/static/site/', false],
  ['https://shop.example/static/site.elsewhere/', false],
  [`${site}/../../api/loginApi/logOut`, false],
  [`${site}/%2e%2e/share/?share=6`, false],
  ['javascript:alert(1)', false],
  ['', false],
])('%s is a page of the site: %s', (address, own) => {
  expect(isSitePage(address, site)).toBe(own)
})
