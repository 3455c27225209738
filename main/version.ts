import { version } from '../package.json'

export const applicationVersion = version
