import { onScopeDispose } from 'vue'

/** Gives drawn pictures an address, for as long as whoever drew them is there. */
export function useDrawnPictures() {
  const addresses: string[] = []
  onScopeDispose(() => addresses.forEach((address) => URL.revokeObjectURL(address)))
  return (file: Blob) => {
    const address = URL.createObjectURL(file)
    addresses.push(address)
    return address
  }
}
