import { build } from 'vite'

/** Texts that nobody reads of an evening would make each page start later. */
const unread = {
  name: 'unread-texts',
  load: (id: string) =>
    /\/i18n\/(diary\/)?(?!(en|ru)\.ts$)[a-z]{2}(-\w+)?\.ts/.test(id) ? 'export default {}' : undefined,
}

/** One script that a page loads at once: it is opened thousands of times. */
export async function bundle(name: string): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    plugins: [unread],
    build: {
      write: false,
      minify: true,
      rolldownOptions: {
        input: new URL(`${name}.ts`, import.meta.url).pathname,
        output: { format: 'iife', codeSplitting: false },
      },
    },
  })
  const [bundled] = [built].flat()
  if (!bundled || !('output' in bundled)) throw new Error('Nothing was built')
  return bundled.output[0].code
}
