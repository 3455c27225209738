/*
 * Gives components a lookup of block texts that follows the locale in the store; an unknown locale
 * or id yields the caller's fallback.
 */
import { useCallback } from 'react'
import { useSelector } from 'react-redux'
import { en } from '#ide/blocks/messages/en'
import { zhCn } from '#ide/blocks/messages/zh-cn'
import type { IdeState } from '../store/store'
import type { BlockText } from './reporter-labels'

const tables: Record<string, Record<string, string>> = { en, 'zh-cn': zhCn }

/** The texts on the blocks, in the page's language. */
export function useBlockText(): BlockText {
  const locale = useSelector((state: IdeState) => state.locales.locale)
  // The function keeps its identity until the locale changes.
  return useCallback((id, fallback) => tables[locale]?.[id] ?? fallback, [locale])
}
