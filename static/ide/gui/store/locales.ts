/*
 * Keeps the chosen locale, all catalogues, and the messages of the chosen one. withLocale builds
 * the three together, so the messages fit the locale, and a locale without a catalogue gets an
 * empty record. startLocales makes a first state from browser and address; the reducer handles
 * later changes.
 */
import type { UnknownAction } from '@reduxjs/toolkit'
import { action } from './action'

export type Messages = Record<string, string>
export type Catalogue = Record<string, Messages>

export interface Locales {
  locale: string
  messagesByLocale: Catalogue
  messages: Messages
}

export const selectLocale = action('scratch-gui/locales/SELECT_LOCALE', (locale: string) => ({ locale }))
export const setLocales = action('scratch-gui/locales/UPDATE_LOCALES', (messagesByLocale: Catalogue) => ({
  messagesByLocale,
}))

const withLocale = (locale: string, messagesByLocale: Catalogue): Locales => ({
  locale,
  messagesByLocale,
  messages: messagesByLocale[locale] ?? {},
})

/** The locale slice at the page's start: Chinese, unless browser or address ask for another language that we have. */
export function startLocales(catalogue: Catalogue, language: string, query: string): Locales {
  const detected = detectLocale(Object.keys(catalogue), language, query)
  return withLocale(detected === 'en' ? 'zh-cn' : detected, catalogue)
}

/** "en" when nothing fits; an English browser is no wish for English. */
export function detectLocale(known: string[], language: string, query: string): string {
  // The address wins over the browser: "?lang=DE" is lowered to "de" and taken if known, else the
  // browser's language is tried.
  const wanted = /[?&](?:locale|lang)=([\w-]+)/.exec(query)?.[1]?.toLowerCase()
  if (wanted && known.includes(wanted)) return wanted
  const full = language.toLowerCase()
  // The full code goes before its first part: "de-AT" is tried as "de-at", then as "de".
  return [full, full.split('-')[0]!].find(code => known.includes(code)) ?? 'en'
}

export function locales(state: Locales = withLocale('zh-cn', {}), action: UnknownAction): Locales {
  if (selectLocale.match(action)) return withLocale(action.payload.locale, state.messagesByLocale)
  // The locale stays, but its messages are looked up again in the new catalogues.
  if (setLocales.match(action)) return withLocale(state.locale, action.payload.messagesByLocale)
  return state
}
