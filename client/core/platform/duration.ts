import { translateIn } from '../text/lookup'
import { DAY_MS, HOUR_MS, MINUTE_MS } from './spans'

const NO_BREAK_SPACE = '\u00a0'

/** A length of time in its two largest units. */
export function formatDuration(ms: number, lang: string): string {
  const days = Math.floor(ms / DAY_MS)
  const hours = Math.floor((ms % DAY_MS) / HOUR_MS)
  const minutes = Math.floor((ms % HOUR_MS) / MINUTE_MS)
  if (ms < MINUTE_MS) return translateIn(lang, 'dur.now')
  const day = days > 0 && translateIn(lang, 'dur.d', { n: days })
  const hour = hours > 0 && translateIn(lang, 'dur.h', { n: hours })
  const minute = days < 1 && minutes > 0 && translateIn(lang, 'dur.min', { n: minutes })
  return [day, hour, minute].filter(Boolean).join(NO_BREAK_SPACE)
}

/** A place in a sound, as a clock shows it: 1:05. */
export function clockText(seconds: number): string {
  const whole = Math.floor(seconds)
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`
}
