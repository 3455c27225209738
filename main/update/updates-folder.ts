import { installationOf } from '#platform/updater/installed-versions'

const own = installationOf(`${import.meta.dirname}/../..`)
const updates = process.env.TAVOMI_UPDATES

/**
 * Where updates of this program go, and old ones are removed. A clone of the repository has none: nothing in it is
 * replaced. On macOS the starter names a folder of the user's, since a changed application would not be trusted.
 */
export const installation = own && updates ? { folder: updates } : own
