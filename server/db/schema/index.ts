export * from './accounts'
export * from './shops'
export * from './products'
export * from './frames'
