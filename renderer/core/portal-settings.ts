import { deployment } from '#common/deployment'
import film from './pictures/introduction.mp4'
import adviserPicture from './pictures/qr-mentor.svg'
import officialPicture from './pictures/qr-official.svg'
import tabletPicture from './pictures/qr-tablet.svg'

/** What every school has of its own; these stand there until it names others (`portal` in the deployment's settings). */
function defaults() {
  const { siteOrigin, packages } = deployment()
  const softwares = `${siteOrigin}/softwares`
  return {
    /** Codes that lead to an adviser, to the official account, and to the entry-level series on a tablet. */
    adviserPicture,
    officialPicture,
    tabletPicture,
    entrySeries: 'L0.趣味启蒙',
    film,
    browserWindows: `${packages}/ChromeStandaloneSetup.exe`,
    browserMac: `${packages}/googlechrome.dmg`,
    messengerWindows: `${softwares}/qq.exe`,
    messengerMac: `${softwares}/qq.dmg`,
    driversWindows: `${softwares}/driver.exe`,
    remoteWindows: `${softwares}/remote.exe`,
    remoteMac: `${softwares}/remote.dmg`,
    serialPortWindows: `${softwares}/SETUP.EXE`,
    serialPortMac: `${softwares}/CH34x_Install_V1.5.pkg`,
  }
}

export function portalSetting(name: keyof ReturnType<typeof defaults>): string {
  return deployment().portal?.[name] ?? defaults()[name]
}
