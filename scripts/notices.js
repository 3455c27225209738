// The licences of what the application is made of, in one text.
import { readdirSync, readFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { packagesOf } from './build.js'
import { nodeLicence } from './installers/node-program.js'
import { nativePackages } from './packed-files.js'
import { root } from './setup.js'

/** What its makers say in its folder. */
function licenceIn(folder, { license, author }) {
  const texts = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name))
    .filter(file => /^(licen[cs]e|copying|notice)/i.test(relative(folder, file)))
  if (texts.length) return texts.map(file => readFileSync(file, 'utf8').trim()).join('\n\n')
  return [license, author?.name ?? author].filter(Boolean).join(', ')
}

/** @param parts the built parts that the installation holds */
export function notices(parts) {
  const builtIn = parts.flatMap(part => JSON.parse(readFileSync(packagesOf(part), 'utf8')))
  const packages = [...new Set([...builtIn, ...nativePackages(root)])].sort().map(place => {
    const folder = join(root, place)
    const facts = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'))
    return [`${facts.name} ${facts.version}`, licenceIn(folder, facts)]
  })
  const others = [
    ['Node.js', nodeLicence()],
    // In wasm-media-encoders, which does not bring its licence along.
    ['LAME', join(root, 'scripts/lame-licence.txt')],
  ].map(([name, file]) => [name, readFileSync(file, 'utf8').trim()])
  return [...others, ...packages]
    .map(([name, text]) => `${name}\n${'-'.repeat(name.length)}\n\n${text}\n`)
    .join('\n\n')
}
