import { reactive, ref } from 'vue'
import { replyCodes } from '@contract/reply'
import { choosePictures } from '@/platform/pictures'
import { emitEvent, onEvent } from '@/shell/events'
import { toast, whileBusy } from '@/shell/feedback'
import { onClose } from '@/shell/screen'
import { store } from '@/store'
import { request, succeeded } from '@/utils/request'
import { uploadToStorage } from '@/utils/upload'
import { noteOwnShop } from './savedAccounts'

/** What others see of the own shop, as the settings show and change it. */
export function useShopFace() {
  const { userId } = store.userInfo
  const { head = '', name = '', wechat = '', wechatImage = '', telephone = '' } = store.storeInfo
  const face = reactive({ head, name, wechat, wechatImage, telephone, autograph: store.autograph })

  const typing = ref(false)
  let saving = false
  async function saveName() {
    if (!typing.value || saving) return
    saving = true
    const { name } = face
    const saved = await request.post('/api/shoppingMall/updateName', { userId, name })
    saving = false
    if (!succeeded(saved)) return
    typing.value = false
    toast('修改成功', { icon: 'success' })
    emitEvent('changeShopName', name)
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
    const field = ({ 2: 'autograph', 3: 'telephone', 4: 'wechat' } as const)[Number(type)]
    if (!field) return
    face[field] = text
    if (field !== 'autograph') store.commit('SET_STOREIF', { ...store.storeInfo, [field]: text })
  })

  return { face, typing, saveName, changeHead }
}
