import { onMounted, reactive, ref } from 'vue'
import { replyCodes } from '@contract/reply'
import { choosePictures } from '@/platform/pictures'
import { onEvent } from '@/shell/events'
import { toast, whileBusy } from '@/shell/feedback'
import { onClose } from '@/shell/screen'
import { store } from '@/store'
import { request, succeeded } from '@/utils/request'
import { uploadToStorage } from '@/utils/upload'
import { noteOwnShop } from './savedAccounts'

/** What others see of the own shop, as the settings show and change it. */
export function useShopFace() {
  const { userId } = store.userInfo
  const { wechat = '', wechatImage = '', telephone = '' } = store.storeInfo
  const { head = '', name = '', phone = '' } = { ...store.userInfo, ...store.storeInfo }
  const { autograph } = store
  const face = reactive({ head, name, phone, wechat, wechatImage, telephone, autograph })

  /** Whoever is quick, or comes by the address, is here before the owner centre has read it. */
  async function read() {
    const shown = { ...face }
    const reply = await request.get('/api/userInfoApi/doGetMyInfo', { userId }, { quiet: true })
    if (!succeeded(reply)) return
    const saved = { ...reply.data, wechat: reply.data.wechatAccount }
    const fields = Object.keys(shown) as (keyof typeof shown)[]
    // What was changed here meanwhile is newer.
    const fresh = fields.filter((field) => face[field] === shown[field])
    const changes = Object.fromEntries(fresh.map((field) => [field, saved[field]]))
    Object.assign(face, changes)
    store.commit('SET_STOREIF', { ...store.storeInfo, ...changes })
  }
  onMounted(read)

  const typing = ref(false)
  async function saveName() {
    if (!typing.value) return
    // Whoever types on while this is under way says so anew.
    typing.value = false
    const { name } = face
    if (name === (store.storeInfo.name ?? '')) return
    const saved = await request.post('/api/shoppingMall/updateName', { userId, name })
    if (!succeeded(saved)) return void (typing.value = true)
    toast('修改成功', { icon: 'success' })
    noteOwnShop({ name })
  }
  onClose(saveName)

  async function changeHead() {
    const [picture] = await choosePictures({ full: true })
    if (!picture) return
    await whileBusy(async () => {
      const reply = await uploadToStorage('/upload/uploadFileByHead', picture.src)
      const address = reply.data?.uploadFilePath
      if (reply.code !== replyCodes.done || !address)
        return toast((reply.code && reply.msg) || '上传失败，请重试')
      face.head = address
      const saved = await request.post('/api/shoppingMall/updateHead', { userId, head: address })
      if (!succeeded(saved)) return
      noteOwnShop({ head: address })
      toast('修改成功', { icon: 'success' })
    }, '图片上传中')
  }

  onEvent('userInfo', ({ type, text }) => {
    const fields = { 2: 'autograph', 3: 'telephone', 4: 'wechat', 5: 'phone' } as const
    const field = fields[Number(type) as keyof typeof fields]
    if (!field) return
    face[field] = text
    if (field === 'autograph') store.commit('SET_AUTOGRAPH', text.replaceAll('\n', ''))
    else store.commit('SET_STOREIF', { ...store.storeInfo, [field]: text })
  })

  return { face, typing, saveName, changeHead }
}
