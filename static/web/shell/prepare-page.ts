import { deployment } from '#common/deployment'

/** The screens are drawn for a window of this height, with a root font size of 100 pixels. */
const drawnHeight = 1536

/** What the page does before anything is shown: phones go elsewhere, and sizes follow the window's height. */
export function preparePage(): void {
  const { mobileOrigin } = deployment()
  // Spelled so by the school's site for phones.
  if (mobileOrigin && /iPhone|Android|Windows Phone/i.test(navigator.userAgent))
    location.replace(`${mobileOrigin}/h5/tvmo/index.html?td_channelid=aoqfat_v1`)
  layOutWide()
  followHeight()
  window.addEventListener('resize', followHeight)
}

/** Tablets lay the page out as wide as a small computer does. */
function layOutWide(): void {
  const content = 'width=1280, user-scalable=no, target-densitydpi=device-dpi'
  document.head.append(Object.assign(document.createElement('meta'), { name: 'viewport', content }))
}

function followHeight(): void {
  document.documentElement.style.fontSize = `${(window.innerHeight / drawnHeight) * 100}px`
}
