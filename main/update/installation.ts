import { installationOf } from '#platform/updater/installation'

/** The installation that this program belongs to. A clone of the repository is none: nothing in it is replaced. */
export const installation = installationOf(`${import.meta.dirname}/../..`)
