import { deployment } from '#common/deployment'
import { $iPad } from '../../core/desktop/tablet-app'

/** Origin of the pages for phones. The tablet app's own page lies beside them. */
export function mobileOrigin(): string {
  if ($iPad.isIpad) return location.origin.replace('www', 'm')
  const { mobileOrigin, siteOrigin } = deployment()
  return mobileOrigin || siteOrigin
}
