/*
 * Builds one object of client services when the module loads and copies it onto `window` when
 * `publishGlobals` is called. Until then other code finds none of them there.
 */
import { http } from './http'
import { $EventBus } from './services/event-bus'
import { $msgBox } from './services/message-box'
import { $tracker } from './services/tracker'
import { clientVersion } from './version'
import { WebConfig } from './web-config'

/** What the IDE in the page's frame, and pages of other parts, read from this window. */
const pageGlobals = {
  version: clientVersion,
  NODE_ENV: environment(),
  iPad: {},
  $axios: http,
  $msgBox,
  $EventBus,
  $tracker,
  TDAPP: { onEvent(_id: string, _label: string) {} },
  _reload: () => location.reload(),
}

declare global {
  // Partial, because the fields are absent before publishing.
  interface Window extends Partial<Omit<typeof pageGlobals, 'version' | 'NODE_ENV'>> {}
}

export function publishGlobals(): void {
  Object.assign(window, pageGlobals)
}

function environment(): 'dev' | 'prod' {
  // The desktop client goes by its configuration alone; a web page counts as a test on localhost
  // or with "sandbox" in its origin.
  const test = WebConfig.isDesktopClient
    ? WebConfig.isTestEnvironment
    : location.origin.includes('sandbox') || location.hostname === 'localhost'
  return test ? 'dev' : 'prod'
}
