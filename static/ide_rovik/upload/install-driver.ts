import type { IdeSession } from '#ide/gui/session/session'
import { robotBridge } from '../robot-bridge'

/** Starts the installer of the driver, without which the computer does not see the robot. */
export function installDriver({ layers }: Pick<IdeSession, 'layers'>): void {
  robotBridge()?.installDriver?.((text, complaint) => {
    if (text) console.log(text)
    if (complaint) layers.customAlert(`驱动没有装好：${complaint}`)
  })
}
