/*
 * Gathers the question, works center, hand-in button, stars and toast of a menu bar. The works
 * center and the hand-in share one `ask` and one `showResult`, so a new question replaces the one
 * before. None of them shows unless the caller renders `dialogs`.
 */
import { type ReactNode, useEffect } from 'react'
import { useSession } from '../session/use-session'
import { useResultToast } from './ResultToast'
import type { ShowResult } from './save-work'
import { useHandInButton } from './use-hand-in-button'
import { type Ask, useQuestion } from './use-question'
import { useWorksCenter } from './use-works-center'

interface BarDialogs {
  ask: Ask
  showResult: ShowResult
  openWorksCenter(): void
  handInButton: ReactNode
  /** All that the menu bar has open. */
  dialogs: ReactNode
}

/** What the menu bars of all editors ask, open and tell. */
export function useBarDialogs(): BarDialogs {
  const { vm } = useSession()
  const { toast, showResult } = useResultToast()
  const { question, ask } = useQuestion()
  const { worksCenter, openWorksCenter } = useWorksCenter(ask, showResult)
  const { handInButton, stars } = useHandInButton(ask, showResult)
  // Subscribed once on mount, so the handler keeps the `showResult` of the first render.
  useEffect(() => vm.on('SHOW_TOAST', text => showResult(text, true)), [])
  const dialogs = (
    <>
      {worksCenter}
      {question}
      {stars}
      {toast}
    </>
  )
  return { ask, showResult, openWorksCenter, handInButton, dialogs }
}
