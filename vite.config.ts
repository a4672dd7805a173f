import preact from '@preact/preset-vite'
import { browserslistToTargets } from 'lightningcss'
import { defineConfig } from 'vite'
import { linkedTexts } from './scripts/linkedTexts.mjs'
import { pagePartOf } from './scripts/pageParts.mjs'
import { preloadStart } from './scripts/preloadStart.mjs'
import { fillStaticPages } from './scripts/staticPages.mjs'
import { mountService } from './service/mount.ts'

/** The oldest that the app runs in. Without `ios_saf`, styles that only iPhones need would be dropped. */
const BROWSERS = ['chrome 111', 'safari 16.4', 'ios_saf 16.4']

export default defineConfig({
  plugins: [preact(), mountService(), fillStaticPages(), linkedTexts(), preloadStart()],
  css: {
    transformer: 'lightningcss',
    lightningcss: { targets: browserslistToTargets(BROWSERS) },
  },
  build: {
    target: BROWSERS.map((browser) => browser.replace(/(_saf)? /, '')),
    cssMinify: 'lightningcss',
    // Pictures stay files: inside scripts they would delay the first screen.
    assetsInlineLimit: 0,
    manifest: true,
    // The plugins that Capacitor brings along are left out unless something uses them.
    rolldownOptions: {
      checks: { bundlerTimings: false },
      output: {
        codeSplitting: {
          groups: [{ debugName: 'pages', name: pagePartOf(), includeDependenciesRecursively: false }],
        },
      },
      treeshake: {
        manualPureFunctions: ['registerPlugin'],
        // A page gets only the icon files that it takes something from.
        moduleSideEffects: [{ test: /\/kit\/\w*icons\.tsx$/i, sideEffects: false }],
      },
    },
  },
  server: { host: true },
  preview: { host: true, port: Number(process.env.PORT ?? 4173) },
})
