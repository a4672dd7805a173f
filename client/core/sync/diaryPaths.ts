import type { Kind } from '../storage/diary'

/** The diary's lists at the service, and the store that keeps each on this device. */
export const LIST_KINDS: Readonly<Record<string, Kind | undefined>> = {
  '/feedings': 'feedings',
  '/sleeps': 'sleeps',
  '/diapers': 'diapers',
  '/pumpings': 'pumpings',
  '/portions': 'portions',
  '/weights': 'weights',
  '/marks': 'marks',
  '/solids': 'solids',
  '/vaccinations': 'vaccinations',
  '/visits': 'visits',
  '/moments': 'moments',
  '/health/events': 'health',
  '/stash': 'stash',
  '/me/mood': 'moods',
  '/me/log': 'selfLogs',
  '/cheatsheets': 'cheatsheets',
  '/clothes': 'clothes',
  '/walk-feels': 'walkFeels',
  '/todos': 'todos',
  '/notes': 'notes',
  '/labs': 'labs',
}

/** The most rows that a list ever holds; the others are asked for page by page. */
export const LIST_CAPS: Readonly<Record<string, number | undefined>> = {
  '/solids': 200,
  '/vaccinations': 200,
  '/visits': 500,
  '/walk-feels': 200,
  '/labs': 500,
  '/stash': Number.POSITIVE_INFINITY,
  '/cheatsheets': Number.POSITIVE_INFINITY,
  '/clothes': Number.POSITIVE_INFINITY,
  '/todos': Number.POSITIVE_INFINITY,
  '/notes': Number.POSITIVE_INFINITY,
}

const DIARY_PATHS = [
  ...Object.keys(LIST_KINDS),
  '/teeth',
  '/milestones',
  '/breast',
  '/feed-plans',
  '/med-plans',
  '/meal-plans',
  '/formula-plans',
  '/supply-plans',
]

/** Whether a path belongs to the diary that devices keep a copy of. */
export function isDiaryPath(path: string): boolean {
  const base = path.split('?')[0] ?? ''
  return base === '/babies' || DIARY_PATHS.some((own) => base === own || base.startsWith(`${own}/`))
}
