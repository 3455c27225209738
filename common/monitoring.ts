import { deployment } from './deployment'

interface AgentUser {
  setUsername(): string
  c1?: string
}

interface Agent {
  config?: Record<string, unknown>
  setConfig?(change: AgentUser): void
}

const page = globalThis as { __bl?: Agent }

let user: AgentUser | undefined
/** The student is often known before the agent has loaded. */
const tellUser = () => user && page.__bl?.setConfig?.(user)

interface MonitoringOptions {
  release: string
  development: boolean
  /** What else the agent watches, by its own names. */
  watches?: { enableSPA?: true; useFmp?: true; enableConsole?: true }
}

/** Starts the browser-monitoring agent, which reads its settings from the page. Off without an id. */
export function startMonitoring({ release, development, watches }: MonitoringOptions): void {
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
      ...watches,
      environment: development ? 'development' : 'production',
      release,
      ignore: { ignoreApis: monitoringIgnored.map(part => new RegExp(part, 'i')) },
    },
  }
  const script = document.createElement('script')
  script.src = monitoringScript
  script.onload = tellUser
  document.head.append(script)
}

/** @param name goes along as the first field of our own */
export function setMonitoringUser(id: unknown, name?: string): void {
  user = { setUsername: () => String(id), ...(name && { c1: name }) }
  tellUser()
}
