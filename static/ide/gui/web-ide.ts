import { blockIde } from './block-ide'
import type { Product } from './product'
import { webEndpoints } from './server/addresses'

/** The block IDE of the school's web site. */
export const webIde: Product = {
  ...blockIde,
  version: '3.37.1.470',
  endpoints: webEndpoints,
  hasDevelopmentPaths: false,
}
