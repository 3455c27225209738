import type { BlockPackage } from '../block-package'

/** Blocks that this program does not run yet: they stay in the project and are passed over. */
export class LocationBlocks implements BlockPackage {}
export class CloudDataBlocks implements BlockPackage {}
