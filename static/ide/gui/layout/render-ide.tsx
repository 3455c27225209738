import { type ReactNode, useEffect } from 'react'
import { createRoot } from 'react-dom/client'
import { IntlProvider } from 'react-intl'
import { Provider, useSelector } from 'react-redux'
import '../kit/theme.css'
import { leaveFieldsAlone } from '../kit/field-keys'
import type { IdeSession } from '../session/session'
import { SessionContext } from '../session/use-session'
import type { IdeState } from '../store/store'

/** @param onMounted runs once, when the screens are there */
export function renderIde(root: HTMLElement, session: IdeSession, onMounted: () => void): void {
  const { Layout } = session.product
  addEventListener('keydown', leaveFieldsAlone)
  createRoot(root).render(
    <SessionContext value={session}>
      <Provider store={session.store}>
        <Mounted run={onMounted}>
          <Translated>
            <Layout />
          </Translated>
        </Mounted>
      </Provider>
    </SessionContext>,
  )
}

/** Effects run from the inside out, so by then the screens listen to the VM. */
function Mounted({ run, children }: { run: () => void; children: ReactNode }) {
  useEffect(run, [])
  return children
}

/** Another language builds every screen anew, round the same session. */
function Translated({ children }: { children: ReactNode }) {
  const { locale, messages } = useSelector((state: IdeState) => state.locales)
  return (
    <IntlProvider key={locale} locale={locale} messages={messages} onError={ignoreMissing}>
      {children}
    </IntlProvider>
  )
}

/** A text that the catalogue lacks is shown in its default wording. */
function ignoreMissing(error: { code: string }) {
  if (error.code !== 'MISSING_TRANSLATION') console.error(error)
}
