// `npm start [address]`: sets up, builds and opens the client.
import { setUp } from './setup.js'

setUp()
const { build } = await import('./build.js')
await build(['renderer', 'web', 'ide', 'ide_rovik', 'main', 'service'])
await import('../dist/main/main.js')
