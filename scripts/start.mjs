// Serves the app and the stand-in of its service on one address.
import { installPackages } from './install.mjs'

installPackages()
const { installUpdateKey } = await import('./updateKey.mjs')
installUpdateKey()
const { createServer } = await import('vite')
const server = await createServer({ server: { port: Number(process.env.PORT ?? 5173) } })
await server.listen()
server.printUrls()
