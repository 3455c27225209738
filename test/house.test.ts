import { readdirSync, readFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { expect, test } from 'vitest'

const root = join(import.meta.dirname, '..')

/** Which folders a folder may import; the longest name that fits holds. The folder itself always may. */
const rules: Record<string, string[]> = {
  common: [],
  platform: ['common'],
  main: ['platform', 'common', 'static/arduino'],
  renderer: ['common', 'platform'],
  'static/web': ['common', 'platform'],
  'static/ide/vm': ['common', 'platform'],
  'static/ide/render': ['common', 'platform'],
  'static/ide/audio': ['common', 'platform'],
  'static/ide/blocks': ['common', 'platform'],
  'static/ide/paint': ['common', 'platform'],
  'static/ide/gui': ['common', 'platform', 'static/ide'],
  'static/ide': ['common', 'platform'],
  'static/ide_rovik': ['static/ide', 'common', 'platform'],
  'static/arduino': ['common'],
  service: ['common'],
}
const aliases: Record<string, string> = {
  web: 'static/web',
  ide: 'static/ide',
  ide_rovik: 'static/ide_rovik',
  arduino: 'static/arduino',
}

function houseOf(file: string): string | undefined {
  return Object.keys(rules)
    .filter(folder => file.startsWith(`${folder}/`))
    .sort((a, b) => b.length - a.length)[0]
}

function sources(folder: string): string[] {
  return readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' })
    .filter(name => /\.(ts|tsx|vue)$/.test(name) && !/\.test\.tsx?$/.test(name))
    .map(name => `${folder}/${name}`)
}

test('folders import only what the house allows', () => {
  const wrong: string[] = []
  for (const file of ['common', 'platform', 'main', 'renderer', 'static', 'service'].flatMap(sources)) {
    const home = houseOf(file)
    if (!home) continue
    const text = readFileSync(join(root, file), 'utf8')
    for (const [statement, address] of text.matchAll(
      /(?:^|\n)\s*(?:import|export)\s(?:[^'"=;]*?\sfrom\s)?['"]([^'"]+)['"]/g,
    )) {
      const target = address!.startsWith('#')
        ? address!.replace(/^#([^/]+)/, (_, name: string) => aliases[name] ?? name)
        : address!.startsWith('.')
          ? relative(root, join(root, file, '..', address!))
          : undefined
      if (!target || target === 'package.json' || /^\s*import type/.test(statement)) continue
      const allowed = [home, ...rules[home]!]
      if (!allowed.some(folder => target.startsWith(`${folder}/`))) wrong.push(`${file} imports ${address}`)
    }
  }
  expect(wrong).toEqual([])
})
