import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type Deployment, deploymentAt } from '#common/deployment'

/**
 * The services' addresses: the local service's, changed by `deployment.json` in each folder in turn, changed by
 * environment variables such as `TAVOMI_API_ORIGIN`. `TAVOMI_SERVICE` moves the local service as a whole. A value that
 * cannot be used is named, and the one before it holds.
 */
export function readDeployment(folders: string[], environment: NodeJS.ProcessEnv): Deployment {
  const service = environment.TAVOMI_SERVICE || undefined
  if (service && !isAddress(service)) complain('TAVOMI_SERVICE', service)
  const settings: Record<string, unknown> = { ...deploymentAt(isAddress(service) ? service : undefined) }
  const change = (name: string, value: unknown, source: string) => {
    if (fits(name, value, settings[name])) settings[name] = value
    else complain(source, value)
  }
  for (const [name, value] of folders.flatMap(folder => Object.entries(readFile(folder))))
    change(name, value, `deployment.json 的 ${name}`)
  for (const name of Object.keys(settings)) {
    const variable = `TAVOMI_${name.replaceAll(/[A-Z]/g, letter => `_${letter}`).toUpperCase()}`
    const text = environment[variable]
    if (text !== undefined) change(name, typeof settings[name] === 'string' ? text : parsed(text), variable)
  }
  return settings as unknown as Deployment
}

function complain(source: string, value: unknown): void {
  console.error(`${source} 不能是 ${JSON.stringify(value)}：仍然使用原来的值。`)
}

const isAddress = (value: unknown): value is string =>
  typeof value === 'string' && /^https?:/i.test(value) && URL.canParse(value)

/** Whether a setting can take the value: one of the same kind as the value that it has. */
function fits(name: string, value: unknown, known: unknown): boolean {
  // The application cannot start without these two; any other service may be missing.
  if (value === '') return typeof known === 'string' && name !== 'apiOrigin' && name !== 'siteOrigin'
  if (name === 'relayOrigins') return Array.isArray(value) && value.every(isAddress)
  if (isAddress(known) || name === 'mobileOrigin') return isAddress(value)
  if (known === undefined) return true
  return value !== null && typeof value === typeof known && Array.isArray(value) === Array.isArray(known)
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

function readFile(folder: string): object {
  const file = join(folder, 'deployment.json')
  try {
    return JSON.parse(readFileSync(file, 'utf8')) ?? {}
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT')
      console.error(`${file}：${(error as Error).message}`)
    return {}
  }
}
