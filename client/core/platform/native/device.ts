export { Device as DevicePlugin } from '@capacitor/device'
