import preact from '@preact/preset-vite'
import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { chromiumPath } from './scripts/browser.mjs'
import { mountService } from './service/mount.ts'

export default defineConfig({
  plugins: [preact()],
  css: { transformer: 'lightningcss' },
  test: {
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
      {
        extends: true,
        plugins: [mountService()],
        test: {
          name: 'page',
          include: ['client/**/*.page.test.{ts,tsx}'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 390, height: 844 },
            provider: playwright({ launchOptions: { executablePath: chromiumPath() } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        extends: true,
        test: {
          name: 'journeys',
          include: ['tests/**/*.journey.test.ts'],
          environment: 'node',
          testTimeout: 60_000,
          hookTimeout: 120_000,
          globalSetup: ['tests/built.ts'],
        },
      },
    ],
  },
})
