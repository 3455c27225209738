import { isTabletApp } from '../platform'

/** Spelled so by the tablet app. */
interface TabletBridge {
  LoginManager?: { tokenExpired?(): void; logout?(): void }
}

const login = () => (globalThis as { tavomi?: TabletBridge }).tavomi?.LoginManager

/** The tablet app keeps the session itself. */
export const $iPad = {
  isIpad: isTabletApp,
  tokenExpired: () => login()?.tokenExpired?.(),
  logout: () => login()?.logout?.(),
}
