import { createPrivateKey, createPublicKey, sign, verify, type KeyObject } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { WrongSetting } from '../environment'
import { root } from '../settings'

/** Our own key, to sign with, and the public one of whoever signs the answers. */
export interface Keys {
  own: KeyObject
  theirs: KeyObject
}

export const signatureOf = (text: string, key: KeyObject) =>
  sign('sha256', Buffer.from(text), key).toString('base64')

export const isSigned = (text: string, signature: string, key: KeyObject) =>
  verify('sha256', Buffer.from(text), key, Buffer.from(signature, 'base64'))

/** Reads both keys from their settings: each is the path of a file, or the key's own text. */
export function readKeys(ownSetting: string, theirSetting: string): Keys {
  const own = readKey(ownSetting, (text) =>
    text.startsWith('-----') ? createPrivateKey(text) : barePrivateKey(text),
  )
  const theirs = readKey(theirSetting, (text) =>
    text.startsWith('-----')
      ? createPublicKey(text)
      : createPublicKey({ key: Buffer.from(text, 'base64'), format: 'der', type: 'spki' }),
  )
  if (createPublicKey(own).equals(theirs))
    throw new WrongSetting(
      `${theirSetting} 填的是商户自己的公钥，请填写平台提供的公钥（支付宝公钥或微信支付公钥）。`,
      `${theirSetting} is your own public key. Give the provider's: 支付宝公钥 or 微信支付公钥.`,
    )
  return { own, theirs }
}

function readKey(setting: string, read: (text: string) => KeyObject) {
  const given = process.env[setting]!.trim()
  try {
    const isText = /^(-----BEGIN|MII)/.test(given)
    const text = isText ? given : readFileSync(resolve(root, given), 'utf8').trim()
    // Files of settings often hold a key in one line.
    return read(text.replaceAll('\\n', '\n'))
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EACCES')
      throw new WrongSetting(
        `${setting} 所指的文件存在，但运行服务器的用户无权读取，请修改文件或所在文件夹的权限。`,
        `The user that runs this server may not read the file that ${setting} names. Change the rights of the file, or of its folder.`,
      )
    throw new WrongSetting(
      `${setting} 无法读取，请填写密钥文件的路径或密钥全文。`,
      `${setting} can't be read. Give the path of the key's file, or the whole key.`,
    )
  }
}

/** Without its BEGIN line a key doesn't say in which of two forms it is. */
function barePrivateKey(text: string) {
  const key = Buffer.from(text, 'base64')
  try {
    return createPrivateKey({ key, format: 'der', type: 'pkcs8' })
  } catch {
    return createPrivateKey({ key, format: 'der', type: 'pkcs1' })
  }
}
