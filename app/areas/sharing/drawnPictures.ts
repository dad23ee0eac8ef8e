import { onScopeDispose } from 'vue'
import { device } from '@/platform/device'

function asText(file: Blob) {
  const reader = new FileReader()
  reader.readAsDataURL(file)
  return new Promise<string>((resolve, reject) => {
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = reject
  })
}

/** Gives drawn pictures an address, for as long as whoever drew them is there. */
export function useDrawnPictures() {
  const addresses: string[] = []
  onScopeDispose(() => addresses.forEach((address) => URL.revokeObjectURL(address)))
  return async (file: Blob) => {
    // A long press there keeps only pictures whose address holds them.
    if (device.inWechat) return asText(file)
    const address = URL.createObjectURL(file)
    addresses.push(address)
    return address
  }
}
