let current: string | null = null

/** The child whose diary is open: the service hears of it with every request. */
export function setCurrentBabyId(id: string | null | undefined): void {
  current = id ?? null
}

export const currentBabyId = () => current

/** The path with the open child, unless it names one already. */
export function withBaby(path: string): string {
  if (!current || /[?&]baby=/.test(path)) return path
  return `${path}${path.includes('?') ? '&' : '?'}baby=${encodeURIComponent(current)}`
}

export const babyOf = (path: string): string =>
  new URLSearchParams(path.split('?')[1] ?? '').get('baby') ?? ''
