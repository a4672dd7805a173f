export { App as AppPlugin } from '@capacitor/app'
