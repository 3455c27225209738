/*
 * Holds the fixed list of helper programs and picks from an entry the address that suits the
 * student's computer. The icons and guides are bundled pictures, while the download addresses come
 * from the portal's settings. Choosing needs nothing but the entry and a user agent, which can be
 * passed in to ask about another computer.
 */
import { portalSetting } from '../portal-settings'
import browserIcon from './pictures/browser.svg'
import driversIcon from './pictures/drivers.svg'
import driversGuide from './pictures/drivers-guide.svg'
import messengerIcon from './pictures/messenger.svg'
import remoteIcon from './pictures/remote.svg'
import remoteGuide from './pictures/remote-guide.svg'
import serialPortIcon from './pictures/serial-port.svg'

/** A program that helps with lessons. */
export interface Download {
  name: string
  /** Its icon. */
  url: string
  des: string
  winDownloadUrl: string
  /** Empty: there is none. */
  macDownloadUrl: string
  /** Address of a picture that shows how to use it. */
  viewInstructions?: string
}

/**
 * The settings are read while this array is built, once, when the module loads: a setting that
 * changes later doesn't reach it.
 */
export const downloadList: Download[] = [
  {
    name: '谷歌浏览器Chrome',
    url: browserIcon,
    des: '浏览器版本推荐53以上推荐您使用谷歌浏览器，它是目前速度最快，上课最稳定的浏览器',
    winDownloadUrl: portalSetting('browserWindows'),
    macDownloadUrl: portalSetting('browserMac'),
  },
  {
    name: 'QQ客户端',
    url: messengerIcon,
    des: '当有遇到各种遇上课有关，但无法自己解决的问题时，可以在QQ上 与我们沟通反馈，我们将尽力协助您解决',
    winDownloadUrl: portalSetting('messengerWindows'),
    macDownloadUrl: portalSetting('messengerMac'),
  },
  {
    name: '360驱动大师',
    url: driversIcon,
    des: '驱动管理工具。',
    winDownloadUrl: portalSetting('driversWindows'),
    macDownloadUrl: '',
    viewInstructions: driversGuide,
  },
  {
    name: 'TeamViewer',
    url: remoteIcon,
    des: '当有遇到各种与上课有关的问题时，使用 [TeamViewer]，安全快速实现在线协作。',
    winDownloadUrl: portalSetting('remoteWindows'),
    macDownloadUrl: portalSetting('remoteMac'),
    viewInstructions: remoteGuide,
  },
  {
    name: '串口驱动',
    url: serialPortIcon,
    des: '当Rovik机器人不能和电脑联通时，请安装串口驱动后再尝试。',
    winDownloadUrl: portalSetting('serialPortWindows'),
    macDownloadUrl: portalSetting('serialPortMac'),
  },
]

/** The program for the student's computer; empty where there is none. */
export function downloadAddress(entry: Download, userAgent = navigator.userAgent): string {
  // A Mac's answer is final: an entry without a Mac program doesn't fall back to the Windows one.
  if (/macintosh/i.test(userAgent)) return entry.macDownloadUrl
  // A system that is neither, such as "X11; Linux x86_64", has no address at all.
  return /windows/i.test(userAgent) ? entry.winDownloadUrl : ''
}
