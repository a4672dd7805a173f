import preact from '@preact/preset-vite'
import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import type { BrowserProviderOption } from 'vitest/node'
import { chromiumPath, hasWebKit } from './scripts/browser.mjs'
import { mountService } from './service/mount.ts'
import { LongestFirst } from './tests/longestFirst.ts'
import { tagsIn, webkit } from './tests/webkit.ts'

/** What the app's code imports from packages. */
const PACKAGES = [
  'preact',
  'preact/hooks',
  'preact/compat',
  'preact/jsx-dev-runtime',
  'preact/test-utils',
  'zod/mini',
  'axe-core',
  'lucide-preact',
  '@capacitor/core',
  '@capacitor/app',
  '@capacitor/clipboard',
  '@capacitor/device',
  '@capacitor/filesystem',
  '@capacitor/haptics',
  '@capacitor/local-notifications',
  '@capacitor/push-notifications',
  '@capacitor/share',
  '@capacitor/status-bar',
  '@aparajita/capacitor-secure-storage',
  '@capgo/capacitor-updater',
]

const WAIT_LIMIT_MS = 30_000
const MACHINE_LIMIT_MS = 60_000
const JOURNEY_LIMIT_MS = 600_000
const JOURNEY_WAIT_MS = 120_000

/** Each journey keeps several processes busy: more at once would only wait for each other. */
const AFTER_THE_QUICK_ONES = { sequence: { groupOrder: 1 }, maxWorkers: '75%' }

// One zone for tests and browsers, wherever the developer lives; tests that need another one set it themselves.
process.env.TZ = 'UTC'

const pageTests = (name: string, browser: 'chromium' | 'webkit', provider: BrowserProviderOption) => ({
  extends: true as const,
  plugins: [mountService()],
  // Found only while the tests run, they would reload the page in the middle of one.
  optimizeDeps: { include: PACKAGES },
  test: {
    name,
    include: ['client/**/*.page.test.{ts,tsx}'],
    setupFiles: ['tests/emptyPage.ts', ...(browser === 'webkit' ? ['tests/webkitFrame.ts'] : [])],
    tags: tagsIn(browser),
    // One page after the other, which takes long: best beside the journeys.
    ...(browser === 'webkit' && { ...AFTER_THE_QUICK_ONES, retry: 1 }),
    browser: {
      enabled: true,
      headless: true,
      screenshotFailures: false,
      viewport: { width: 390, height: 844 },
      provider,
      instances: [{ browser }],
    },
  },
})

export default defineConfig({
  plugins: [preact()],
  css: { transformer: 'lightningcss' },
  test: {
    // What a test waits for comes at once, but for a machine that is busy.
    testTimeout: MACHINE_LIMIT_MS,
    hookTimeout: MACHINE_LIMIT_MS,
    expect: { poll: { timeout: WAIT_LIMIT_MS } },
    // What passes at the second try leaves nothing but its message.
    chaiConfig: { truncateThreshold: 400 },
    sequence: { sequencer: LongestFirst },
    // Of this one setting Vitest reads nothing from the project that it belongs to.
    browser: { connectTimeout: JOURNEY_WAIT_MS },
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['{client,shared,service,i18n}/**/*.test.{ts,tsx}'],
          exclude: ['**/*.page.test.*'],
          environment: 'node',
        },
      },
      pageTests('page', 'chromium', playwright({ launchOptions: { executablePath: chromiumPath() } })),
      ...(hasWebKit() ? [pageTests('webkit', 'webkit', webkit())] : []),
      {
        extends: true,
        test: {
          name: 'journeys',
          include: ['tests/**/*.journey.test.ts'],
          environment: 'node',
          ...AFTER_THE_QUICK_ONES,
          testTimeout: JOURNEY_LIMIT_MS,
          hookTimeout: JOURNEY_LIMIT_MS,
          expect: { poll: { timeout: JOURNEY_WAIT_MS } },
          globalSetup: ['tests/built.ts'],
          // The app itself gives up after a few seconds where a busy machine needs more. A soak counts everything.
          retry: process.env.FENWYN_EVENINGS ? 0 : 1,
        },
      },
    ],
  },
})
