/*
 * Sends an error to the shared error report together with the release, the environment and the
 * user's id. Vue's error handler takes the same way and adds the component and the lifecycle hook,
 * so both kinds of report have one form.
 */
import type { App, ComponentPublicInstance } from 'vue'
import { reportError } from '#common/error-report'
import { useRootStore } from './stores/root'
import { clientVersion } from './version'
import { WebConfig } from './web-config'

/** @param extra where it went wrong */
export function reportFault(error: unknown, extra?: Record<string, unknown>): void {
  const environment = WebConfig.usesTestService ? 'development' : 'production'
  const user = { id: useRootStore().user.id }
  // `extra` is spread last, so a `user` in it would replace the id from the store.
  void reportError(error, { release: clientVersion, environment, extra: { user, ...extra } })
}

/** Reports what the components raise, with the place where it arose. */
export function reportComponentErrors(app: App): void {
  app.config.errorHandler = (error, component, lifecycleHook) => {
    // Vue leaves the error to this handler once it is set and no longer prints it itself.
    console.error(error)
    reportFault(error, { componentName: nameOf(component), lifecycleHook })
  }
}

function nameOf(component: ComponentPublicInstance | null): string {
  if (component && component === component.$root) return 'root instance'
  const name = component?.$options.name ?? component?.$options.__name
  return name ? `component <${name}>` : 'anonymous component'
}
