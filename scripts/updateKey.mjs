// Makes this machine a key pair for releases of its own: `node scripts/updateKey.mjs`.
import { generateKeyPairSync } from 'node:crypto'
import { appendFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { loadEnv } from 'vite'

/** Git never sees it: it holds the half that signs. */
const PRIVATE_SETTINGS = '.env.local'

/** Without a key the app takes no releases, and they could not be tried. */
export function installUpdateKey() {
  if (loadEnv('production', process.cwd()).VITE_UPDATE_KEY) return
  const { publicKey, privateKey } = generateKeyPairSync('rsa', {
    modulusLength: 2048,
    publicKeyEncoding: { type: 'pkcs1', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs1', format: 'pem' },
  })
  const line = (/** @type {string} */ pem) => JSON.stringify(pem)
  appendFileSync(
    PRIVATE_SETTINGS,
    `VITE_UPDATE_KEY=${line(publicKey)}\nUPDATE_SIGNING_KEY=${line(privateKey)}\n`,
    { mode: 0o600 },
  )
}

if (process.argv[1] === fileURLToPath(import.meta.url)) installUpdateKey()
