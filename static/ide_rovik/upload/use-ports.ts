/*
 * Looks for serial ports once a second while a component uses usePorts, and records which one is
 * chosen. choosePort logs the choice and stores it; usePorts calls it with null when a listing no
 * longer holds the chosen port.
 */
import { useEffect, useState } from 'react'
import { isWin } from '#ide/gui/kit/device'
import { record } from '#ide/gui/log'
import { idePage } from '#ide/gui/page'
import type { IdeSession } from '#ide/gui/session/session'
import { useSession } from '#ide/gui/session/use-session'
import { robotBridge } from '../robot-bridge'
import { linkPort, robotGui } from '../store'

const pause = 1000

function note(event: string, message: string): void {
  idePage.tracker?.logger({ ...record(event, ['rovik'], message), sub_event_id: 'rovik' })
}

/** @param port null: the chosen one has gone */
export function choosePort({ store }: IdeSession, port: string | null): void {
  note('rovik_set_port', `linkport: ${port}`)
  const bridge = robotBridge()
  if (!isWin) {
    bridge?.addExeMode?.(
      error => console.log('chmod err: ', error),
      text => console.log('chmod success: ', text),
    )
    bridge?.checkAuth?.(text => note('rovik_avrdude_mode', String(text)))
  }
  store.dispatch(linkPort(port))
}

/** The serial ports, looked for again and again; none while they cannot be listed. */
export function usePorts(): string[] {
  const session = useSession()
  const [ports, setPorts] = useState<string[]>([])
  useEffect(() => {
    let isListing = false
    const show = (found: string[]) => {
      isListing = false
      // Keeping the old array when the ports are the same spares the component a new render each
      // second.
      setPorts(before => (before.join() === found.join() ? before : found))
    }
    const list = () => {
      const { listPort } = robotBridge() ?? {}
      // A listing starts a program, and may take its time.
      if (!listPort || isListing) return
      isListing = true
      listPort(
        () => show([]),
        found => {
          show(found)
          // Read from the store at this moment, so that a port chosen while the listing ran is the
          // one checked. A failed listing empties the list but leaves the choice alone.
          const { port } = robotGui(session.store)
          if (port && !found.includes(port)) choosePort(session, null)
        },
      )
    }
    const timer = setInterval(list, pause)
    return () => clearInterval(timer)
  }, [])
  return ports
}
