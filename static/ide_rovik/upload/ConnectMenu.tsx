/*
 * Shows the serial ports as a menu in which the student picks the robot's. A click goes through
 * choosePort into the store, and the chosen port comes back from there to be highlighted. Whether
 * the menu is open is kept in the store too.
 */
import { FormattedMessage } from 'react-intl'
import { MenuItem } from '#ide/gui/kit/DropdownMenu.tsx'
import { useSession } from '#ide/gui/session/use-session'
import { closeLinkMenu, openLinkMenu } from '#ide/gui/store/menus'
import { useGui } from '#ide/gui/store/store'
import { BarMenu } from '#ide/gui/works/BarMenu.tsx'
import { useRobotGui } from '../store'
import styles from './ConnectMenu.module.css'
import { choosePort, usePorts } from './use-ports'

/** Chooses the serial port at which the robot is. */
export function ConnectMenu() {
  const session = useSession()
  const { store } = session
  const isOpen = useGui(gui => gui.menus.linkMenu)
  const chosen = useRobotGui(gui => gui.port)
  // Called whether or not the menu is open, so ports are looked for, and a vanished choice is
  // dropped, while it is closed too.
  const ports = usePorts()
  return (
    <BarMenu
      title={<FormattedMessage id="gui.menuBar.link" defaultMessage="连接" />}
      isOpen={isOpen}
      onOpen={() => store.dispatch(openLinkMenu())}
      onClose={() => store.dispatch(closeLinkMenu())}
    >
      {ports.map(port => (
        <MenuItem
          key={port}
          className={`${styles.port} ${port === chosen ? styles.chosen : ''}`}
          onClick={() => choosePort(session, port)}
        >
          {port}
        </MenuItem>
      ))}
      {ports.length === 0 && <MenuItem disable>无可用串口</MenuItem>}
    </BarMenu>
  )
}
