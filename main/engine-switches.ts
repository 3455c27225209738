import type { GlobalSetting } from '#common/school/settings'

/** Switches of the page engine. Today's browsers pass over those of the Flash plug-in. */
export function engineSwitches(
  settings: Partial<GlobalSetting>,
  os: NodeJS.Platform,
  staticFolder: string,
): string[] {
  const flash = os === 'darwin' ? 'PepperFlashPlayer.plugin' : 'pepflashplayer32_29_0_0_140.dll'
  return [
    `--ppapi-flash-path=${staticFolder}/lib/flash/${flash}`,
    '--ppapi-flash-version=29.0.0.140',
    '--autoplay-policy=no-user-gesture-required',
    ...(settings.acceleratedVideoDecode === true ? [] : ['--disable-accelerated-video-decode']),
    ...(settings.disableHardware === true ? ['--disable-gpu'] : []),
  ]
}

/** With the first version our pages run in. */
export const oldestBrowser = 103

/** For our own pages only. */
export const ownSwitches = [
  // The next window finds a running process that knows our scripts. A process of its own costs it twice the time.
  '--process-per-site',
  // The stage is drawn by WebGL, also without a graphics card or with hardware acceleration off.
  '--enable-unsafe-swiftshader',
  // A class shares the whole screen, without asking which one.
  '--auto-select-screen-capture-source',
  // The time for a question runs on while another window lies over the class.
  '--disable-background-timer-throttling',
  // Otherwise a browser that ends by itself takes up to a minute of a lesson's state along.
  '--enable-aggressive-domstorage-flushing',
  // On Linux the task bar would count our windows among the browser's.
  '--class=tavomi',
]
