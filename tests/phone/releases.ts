import {
  createCipheriv,
  createHash,
  generateKeyPairSync,
  privateEncrypt,
  randomBytes,
  sign,
} from 'node:crypto'

/** The maker of releases: archives and file lists that only the holder of its private key can write. */
export function releases() {
  const { publicKey, privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 })
  const archives = new Map<string, Buffer>()
  function archiveOf(page: string) {
    const [key, start] = [randomBytes(16), randomBytes(16)]
    const cipher = createCipheriv('aes-128-cbc', key, start)
    return {
      archive: Buffer.concat([cipher.update(page), cipher.final()]),
      checksum: privateEncrypt(privateKey, createHash('sha256').update(page).digest()).toString('hex'),
      sessionKey: `${start.toString('base64')}:${privateEncrypt(privateKey, key).toString('base64')}`,
    }
  }
  return {
    /** The half of the key that the app and the phone know. */
    publicKey: publicKey.export({ type: 'pkcs1', format: 'pem' }).toString(),
    /** What lies on the service, by path; a test may spoil it. */
    archives,
    archiveOf,
    /** Puts a release on the service; answers how the service offers it. */
    publish(id: string, more: { urgent?: boolean; storageVersion?: number } = {}) {
      const url = `/ota/${id}.zip`
      const { archive, ...proof } = archiveOf(`The page of ${id}`)
      archives.set(`/api${url}`, archive)
      return { id, url, ...proof, storageVersion: 1, ...more }
    },
    sign: (text: string) => sign('sha256', Buffer.from(text), privateKey).toString('hex'),
  }
}

export type Releases = ReturnType<typeof releases>
