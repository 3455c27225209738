import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type Deployment, deploymentAt } from '#common/deployment'

/**
 * The services' addresses: the local service's, changed by `deployment.json` in the user-data folder, changed by
 * environment variables such as `TAVOMI_API_ORIGIN`. `TAVOMI_SERVICE` moves the local service as a whole.
 */
export function readDeployment(folder: string, environment: NodeJS.ProcessEnv): Deployment {
  const settings = { ...deploymentAt(environment.TAVOMI_SERVICE || undefined), ...readFile(folder) }
  for (const [name, value] of Object.entries(settings)) {
    const text = environment[`TAVOMI_${name.replaceAll(/[A-Z]/g, letter => `_${letter}`).toUpperCase()}`]
    if (text !== undefined)
      Object.assign(settings, { [name]: typeof value === 'string' ? text : JSON.parse(text) })
  }
  return settings
}

function readFile(folder: string): Partial<Deployment> {
  const file = join(folder, 'deployment.json')
  try {
    return JSON.parse(readFileSync(file, 'utf8'))
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT')
      console.error(`${file}：${(error as Error).message}`)
    return {}
  }
}
