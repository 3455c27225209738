// Starts the version that an installation names. An update changes the name, never what runs.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'

const { folder } = JSON.parse(readFileSync(join(import.meta.dirname, 'current.json'), 'utf8'))
await import(pathToFileURL(join(import.meta.dirname, 'versions', folder, 'dist/main/main.js')).href)
