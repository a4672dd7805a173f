import type { Plugin } from 'vite'

/** Serves the stand-in of the story service under `/api` of the page's own server. */
export function mountService(): Plugin {
  return { name: 'story-service' }
}
