/** The first entries of lists of stolen passwords, as far as no rule below finds them. */
const common = new Set(
  `5201314 1314520 520520 woaini woaini1314 woaini520 iloveyou loveyou password password1 passw0rd
  p@ssw0rd qwerty qwerty123 qwertyuiop asdfgh asdfghjkl asdfasdf zxcvbn zxcvbnm qazwsx qazwsxedc
  1qaz2wsx 1q2w3e 1q2w3e4r 1q2w3e4r5t q1w2e3 q1w2e3r4 qweasd qweasdzxc qwe123 123qwe 123qweasd
  asd123 abc123 abc12345 abc123456 123abc abcd1234 1234abcd 1234qwer qwer1234 a1b2c3 a1s2d3f4 admin admin123 root123
  welcome letmein sunshine princess monkey dragon football michael superman wangyut2 xiazhili
  dearbook 147258 147258369 159357 159753 789456 789456123 741852 741852963 963852741 112233
  11223344 1122334455 123321 1234321 123454321 12344321 123654 123654789 321654 456789 314159
  31415926 taobao weixin wechat alipay velvora`.split(/\s+/),
)

const digits = '01234567890123456789'
const isRow = (text: string) =>
  digits.includes(text) || [...digits].reverse().join('').includes(text)

/** A thief would try such a password among the first, at anybody or at the owner of this phone. */
export function isCommon(password: string, phone: string) {
  const plain = password.toLowerCase()
  if (common.has(plain) || phone.includes(plain)) return true
  // One to four characters again and again, and a row of digits with a few letters around it.
  if (/^(.{1,4}?)\1+$/.test(plain)) return true
  const [, row = ''] = /^[a-z]{0,2}(\d{5,})[a-z.!@#]{0,3}$/.exec(plain) ?? []
  return row !== '' && (isRow(row) || /^(.{1,4}?)\1+$/.test(row))
}
