import { useMemo } from 'react'
import logo from '#common/icon.svg'
import { fiveClicks } from '../kit/five-clicks'
import { useSession } from '../session/use-session'

/** Five quick clicks show the version, for those who help a student. */
export function Logo() {
  const { product, layers } = useSession()
  const click = useMemo(
    () =>
      fiveClicks(() => {
        // The login token must not end up in a picture of the screen.
        const address = location.href.replace(/([?&])token=[^&#]*&?/g, '$1')
        const { version } = product
        layers.customAlert(`tavoIde version: ${version}, userAgent: ${navigator.userAgent}, host: ${address}`)
      }),
    [],
  )
  return <img src={logo} alt="塔沃米优" draggable={false} onClick={click} />
}
