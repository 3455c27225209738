import { join } from 'node:path'

/** The class client, the IDEs and the tools that come with the application. */
export const staticFolder = join(import.meta.dirname, '../static')
