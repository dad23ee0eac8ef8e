export { byInitial, initialOf } from '@contract/rules/pinyin'
