import { build } from 'vite'

/** Texts and tables that nobody reads of an evening would make each page start later. */
const UNREAD: [RegExp, string][] = [
  [/\/i18n\/(diary\/)?(?!(en|ru)\.ts$)[a-z]{2}(-\w+)?\.ts/, 'export default {}'],
  [/\/tables\/vaccinationReports\.ts/, "export const VACCINATION_REPORTS = ''"],
  [/\/tables\/medicineBrands\.ts/, 'export const [BRAND_FORMS, MED_BRANDS] = [new Map(), []]'],
]

const unread = {
  name: 'unread',
  load: (id: string) => UNREAD.find(([file]) => file.test(id))?.[1],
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
