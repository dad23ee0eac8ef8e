import { storage } from '@/platform/storage'
import type { ProductShareData } from './shareRecords'

/** The product that a share window has sent to a poster screen. */
export const posterRecord = () => storage.get<ProductShareData>('hbinfo')
