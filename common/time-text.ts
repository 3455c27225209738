import { parseTime } from './clock'

const pad = (value: number) => String(value).padStart(2, '0')

/** Puts a value in place of every doubled letter, padded, or else of every single one. */
function fill(pattern: string, letter: string, value: number, padded = true): string {
  const doubled = letter.repeat(2)
  return pattern.includes(doubled)
    ? pattern.replaceAll(doubled, padded ? pad(value) : String(value))
    : pattern.replaceAll(letter, String(value))
}

/** A length of time in words: the pattern's d, h, m and s, doubled for two digits (days never are). */
export function timeFilter(seconds: unknown, pattern: string): string {
  const total = Number(seconds) || 0
  let text = fill(pattern, 'd', Math.floor(total / 86400), false)
  text = fill(text, 'h', Math.floor((total % 86400) / 3600))
  text = fill(text, 'm', Math.floor((total % 3600) / 60))
  return fill(text, 's', Math.floor(total % 60))
}

/** A moment by the pattern's yyyy, MM, dd, hh, mm and ss; "--" when there is none. */
export function format(value: Date | number | string | undefined | null, pattern?: string): string {
  if (!value) return '--'
  if (!pattern) return ''
  const date = value instanceof Date ? value : new Date(typeof value === 'string' ? parseTime(value) : value)
  let text = pattern.replaceAll('yyyy', String(date.getFullYear()))
  text = text.replaceAll('yy', String(date.getFullYear()).slice(-2))
  text = fill(text, 'M', date.getMonth() + 1)
  text = fill(text, 'd', date.getDate())
  text = fill(text, 'h', date.getHours())
  text = fill(text, 'm', date.getMinutes())
  return fill(text, 's', date.getSeconds())
}
