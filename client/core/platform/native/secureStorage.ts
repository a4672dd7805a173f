export { KeychainAccess, SecureStorage } from '@aparajita/capacitor-secure-storage'
