import type { SpawnOptions } from 'node:child_process'

/**
 * How the application is started anew. Windows ends a program with the one that has started it, unless it is detached;
 * then the console of the first one is not its own.
 * @param keepsService the first one stays, for the local service and for whoever is connected to it
 */
export function nextStart(os: NodeJS.Platform, keepsService: boolean): SpawnOptions {
  if (keepsService) return { stdio: ['inherit', 'inherit', 'inherit', 'ipc'] }
  return os === 'win32' ? { detached: true, stdio: 'ignore' } : { stdio: 'inherit' }
}
