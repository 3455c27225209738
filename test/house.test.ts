/*
 * Checks the order of the source tree by reading its files as text, without running them. The list
 * of files is made once, when the module loads; importsOf takes the imports out of a file and
 * turns them into paths from the root, which the tests compare with the permitted folders, follow
 * in search of circles, or measure against the order of the subjects. The last test does the same
 * for the paths in a document. Offenders are gathered in a list that must be empty, so a failure
 * names them.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { expect, test } from 'vitest'

const root = join(import.meta.dirname, '..')

/** Which folders a folder may import; the longest name that fits holds. The folder itself always may. */
const rules: Record<string, string[]> = {
  common: [],
  platform: ['common'],
  main: ['platform', 'common', 'static/arduino'],
  renderer: ['common', 'platform'],
  'static/web/shell': ['common', 'platform'],
  'static/web/class-window': ['static/web/shell', 'common', 'platform'],
  'static/web/python': ['static/web/shell', 'static/web/class-window', 'common', 'platform'],
  'static/web/agora': ['static/web/shell', 'static/web/class-window', 'common', 'platform'],
  'static/web/classroom': [
    'static/web/shell',
    'static/web/class-window',
    'static/web/python',
    'common',
    'platform',
  ],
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

/**
 * For static/ide/vm/a.ts both static/ide and static/ide/vm fit, and the longer wins. The slash
 * keeps static/ide from claiming static/ide_rovik. A file under no listed folder gives undefined
 * and is not checked.
 */
function houseOf(file: string): string | undefined {
  return Object.keys(rules)
    .filter(folder => file.startsWith(`${folder}/`))
    .sort((a, b) => b.length - a.length)[0]
}

/**
 * Tests are left out, so they may import from anywhere.
 */
function sources(folder: string): string[] {
  return readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' })
    .filter(name => /\.(ts|tsx|vue)$/.test(name) && !/\.test\.tsx?$/.test(name))
    .map(name => `${folder}/${name}`)
}

const files = ['common', 'platform', 'main', 'renderer', 'static', 'service'].flatMap(sources)

/**
 * The names before "from" may hold no quote, equals sign or semicolon, so an exported constant
 * with a string is not taken for an import.
 */
const anyImport = /(?:^|\n)\s*(?:import|export)\s(?:[^'"=;]*?\sfrom\s)?['"]([^'"]+)['"]/g
/**
 * Passes over "import type", which is gone at run time. An import with "type" inside its braces
 * still counts.
 */
const runningImport = /(?:^|\n)\s*(?:import|export)\s(?!type\s)(?:[^'"=;]*?\sfrom\s)?['"]([^'"]+)['"]/g

/** What a file needs to run, or to be understood, as paths from the root. Endings are missing where the import has none. */
function importsOf(file: string, kind = runningImport): string[] {
  const statements = readFileSync(join(root, file), 'utf8').matchAll(kind)
  return [...statements].flatMap(([, address = '']) => {
    // The '..' takes off the file's own name: './b' in main/a.ts becomes main/b.
    if (address.startsWith('.')) return relative(root, join(root, file, '..', address))
    if (!address.startsWith('#') || address === '#package.json') return []
    // '#ide/vm/a' becomes static/ide/vm/a, while '#common/a' has no alias and becomes common/a.
    return address.replace(/^#([^/]+)/, (_, name: string) => aliases[name] ?? name)
  })
}

test('folders import only what the house allows', () => {
  const wrong = files.flatMap(file => {
    const home = houseOf(file)
    if (!home) return []
    // An entry covers the folders beneath it too: static/ide lets static/ide/gui use
    // static/ide/vm.
    const allowed = [home, ...rules[home]!]
    return importsOf(file)
      .filter(target => target !== 'package.json' && !allowed.some(folder => target.startsWith(`${folder}/`)))
      .map(target => `${file} imports ${target}`)
  })
  expect(wrong).toEqual([])
})

test('no file needs itself to run', () => {
  // Each file is found with and without its ending, since imports come in both forms.
  const names = new Map(files.flatMap(file => [file, file.replace(/\.tsx?$/, '')].map(name => [name, file])))
  const done = new Set<string>()
  const circles: string[] = []
  // Goes down the imports with the way that led here. If b comes up again on the way a, b, c, the
  // circle is b > c > b. A finished file is not walked again, as its circles are already known.
  const follow = (file: string, way: string[]) => {
    if (way.includes(file)) circles.push([...way.slice(way.indexOf(file)), file].join(' > '))
    if (way.includes(file) || done.has(file)) return
    for (const target of importsOf(file)) {
      const next = names.get(target)
      if (next) follow(next, [...way, file])
    }
    done.add(file)
  }
  for (const file of files) follow(file, [])
  expect(circles).toEqual([])
})

/** The subjects of a class, in both classrooms. The owner of each may know those before it, and knows no panel. */
const classrooms = {
  classroom: [
    'connection',
    'steering',
    'media',
    'device-check',
    'whiteboard',
    'chat',
    'people',
    'questions',
    'workspace',
    'film',
    'exam',
    'feedback',
    'room',
  ],
  agora: [
    'connection',
    'steering',
    'media',
    'device-check',
    'whiteboard',
    'chat',
    'people',
    'questions',
    'workspace',
    'film',
    'room',
  ],
}

test.each(Object.entries(classrooms))(
  'in %s an owner knows those above it, and no panel',
  (name, subjects) => {
    const home = `static/web/${name}/`
    expect(subjects.filter(subject => !existsSync(join(root, home, subject)))).toEqual([])
    // The position of the subject a path lies in: media/a.ts gives 2. Whatever lies outside the
    // subjects gives -1.
    const placeOf = (file: string) => subjects.indexOf(file.slice(home.length).split('/')[0]!)
    const names = new Map(files.map(file => [file.replace(/\.ts$/, ''), file]))
    const seen = new Set(importsOf(`${home}class-owners.ts`).filter(target => placeOf(target) >= 0))
    const wrong: string[] = []
    // A Set also visits what is added during the loop, so this reaches everything the owners
    // import within the classroom, directly or not, and still ends because nothing is visited
    // twice.
    for (const name of seen) {
      const file = names.get(name)
      if (!file) continue
      for (const target of importsOf(file, anyImport).filter(other => other.startsWith(home))) {
        // use-class has the place -1 and would pass the comparison of places, so it is named here.
        // Type imports count as well, because knowing is forbidden, not just running.
        const isPanel = target.endsWith('.vue') || target === `${home}use-class`
        if (isPanel || placeOf(target) > placeOf(file)) wrong.push(`${file} imports ${target}`)
        seen.add(target)
      }
    }
    // Guards against a walk that found next to nothing and so found nothing wrong.
    expect(seen.size).toBeGreaterThan(subjects.length)
    expect(wrong).toEqual([])
  },
)

test('the paths that ARCHITECTURE.md names are there', () => {
  const text = readFileSync(join(root, 'ARCHITECTURE.md'), 'utf8')
  // The folders come from the table above the first heading; further down, only names in backticks
  // that begin with one of them are taken for paths.
  const firstTable = text.slice(0, text.indexOf('## '))
  const folders = [...firstTable.matchAll(/^\| `([^`]+)`/gm)].map(([, folder]) => folder!)
  const paths = [...text.matchAll(/`([^`\s]+)`/g)].map(([, path]) => path!)
  const named = paths.filter(path => folders.some(folder => path.startsWith(folder)))
  expect(named.length).toBeGreaterThan(50)
  // "AREA" and "*" stand for others.
  expect(named.filter(path => !/[A-Z]{4}|\*/.test(path) && !existsSync(join(root, path)))).toEqual([])
})
