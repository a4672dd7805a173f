import { siteOrigin } from '../../../../shared/site/site'

/** Sounds whose licence wants their author to be named beside them. */
export const SOUND_CREDITS: Partial<Record<string, { artist: string; license: string; licenseUrl: string }>> =
  {
    squietglowx: {
      artist: 'Fenwyn',
      license: 'CC BY 4.0',
      licenseUrl: 'https://creativecommons.org/licenses/by/4.0/',
    },
  }

export const creditsPage = (id: string) => `${siteOrigin()}/credits/meditation.html#${id}`
