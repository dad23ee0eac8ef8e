import { config } from '@/shell/config'

/**
 * Others that the app works with and that can't be here are played by stand-ins of ours. The
 * server's settings turn each off.
 */
export const standIn = (name: 'wechat' | 'payment' | 'push') => config.standIns[name] !== false
