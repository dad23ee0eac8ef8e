export { counted, sumText } from '@contract/rules/sumText'
