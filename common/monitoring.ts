import { deployment } from './deployment'

interface Agent {
  config?: Record<string, unknown>
  setConfig?(change: { setUsername(): string }): void
}

const page = globalThis as { __bl?: Agent }

/** Starts the browser-monitoring agent, which reads its settings from the page. Off without an id. */
export function startMonitoring({ release, development }: { release: string; development: boolean }): void {
  const { monitoringAppId, monitoringCollector, monitoringIgnored, monitoringScript } = deployment()
  if (!monitoringAppId || page.__bl) return
  page.__bl = {
    config: {
      pid: monitoringAppId,
      appType: 'web',
      imgUrl: monitoringCollector,
      sendResource: true,
      enableLinkTrace: true,
      behavior: true,
      environment: development ? 'development' : 'production',
      release,
      ignore: { ignoreApis: monitoringIgnored.map(part => new RegExp(part, 'i')) },
    },
  }
  const script = document.createElement('script')
  script.src = monitoringScript
  document.head.append(script)
}

export function setMonitoringUser(id: unknown): void {
  page.__bl?.setConfig?.({ setUsername: () => String(id) })
}
