export type CompatibleView = 'tablet' | 'system' | 'browser' | 'mistake'

/** Why a student has come to the compatibility page. */
export function compatibleView(here: { isIpad: boolean; system: boolean; browser: boolean }): CompatibleView {
  if (here.isIpad) return 'tablet'
  if (!here.system) return 'system'
  return here.browser ? 'mistake' : 'browser'
}
