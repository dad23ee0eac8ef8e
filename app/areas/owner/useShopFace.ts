import { ref } from 'vue'
import { replyCodes } from '@contract/reply'
import { useMyInfo } from '@/areas/accounts/myInfo'
import { choosePictures } from '@/platform/pictures'
import { onEvent } from '@/shell/events'
import { toast, whileBusy } from '@/shell/feedback'
import { onClose } from '@/shell/screen'
import { remember, store } from '@/session/store'
import { request, succeeded } from '@/server/request'
import { uploadToStorage } from '@/server/upload'
import { noteOwnShop } from '@/areas/accounts/savedAccounts'

/** The face of the own shop for others, as the settings show and change it. */
export function useShopFace() {
  const { head, name } = { ...store.userInfo, ...store.storeInfo }
  const { phone, telephone, wechat: wechatAccount, wechatImage } = store.storeInfo
  const { autograph } = store
  const known = { head, name, phone, telephone, wechatAccount, wechatImage, autograph }
  const face = useMyInfo(known)

  const typing = ref(false)
  async function saveName() {
    if (!typing.value) return
    // Typing on while this is under way marks it anew.
    typing.value = false
    const newName = face.name
    const saved = await request.post('/api/shoppingMall/updateName', { name: newName })
    if (!succeeded(saved)) return void (typing.value = true)
    toast('修改成功', { icon: 'success' })
    noteOwnShop({ name: newName })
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
      const saved = await request.post('/api/shoppingMall/updateHead', { head: address })
      if (!succeeded(saved)) return
      noteOwnShop({ head: address })
      toast('修改成功', { icon: 'success' })
    }, '图片上传中')
  }

  // The next opening begins with the new text.
  onEvent('userInfo', ({ field, text }) => {
    if (field === 'autograph') remember({ autograph: text.replaceAll('\n', '') })
    if (field === 'telephone') remember({ storeInfo: { ...store.storeInfo, telephone: text } })
    if (field === 'wechatAccount') remember({ storeInfo: { ...store.storeInfo, wechat: text } })
  })

  return { face, typing, saveName, changeHead }
}
