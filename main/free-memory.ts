import { execFile } from 'node:child_process'
import { freemem } from 'node:os'
import { promisify } from 'node:util'

/** In bytes, by the answer of `vm_stat`: macOS keeps hardly any memory free, but much that it gives away at once. */
export function availableOnMac(answer: string): number {
  const size = Number(/page size of (\d+)/.exec(answer)?.[1])
  const pages = ['free', 'speculative', 'inactive'].map(kind =>
    Number(new RegExp(`Pages ${kind}: +(\\d+)`).exec(answer)?.[1]),
  )
  return size * pages.reduce((sum, count) => sum + count, 0)
}

export async function freeMemory(os: NodeJS.Platform): Promise<number> {
  if (os !== 'darwin') return freemem()
  const { stdout } = await promisify(execFile)('vm_stat', { timeout: 2000 }).catch(() => ({ stdout: '' }))
  return availableOnMac(stdout) || freemem()
}
