import { reactive } from 'vue'
import { isMac, isWin } from '../browser'
import { $Ajax } from '../server-api'

/** Where the newest desktop client lies for each system; empty until the service has told. */
export function useClientPackages() {
  const packages = reactive({ macUrl: '', winUrl: '' })
  for (const [platform, field] of [
    ['MAC', 'macUrl'],
    ['WIN32', 'winUrl'],
  ] as const)
    $Ajax.GetSoftwareByPlatform({ params: { platform } }).then(
      ({ software }) => (packages[field] = software?.resource_url ?? ''),
      () => {},
    )
  return packages
}

export const system = { isMac: isMac(), isWin: isWin() }
