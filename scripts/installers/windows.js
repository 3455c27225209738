// The installer for Windows.
import { execSync } from 'node:child_process'
import { readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Data, NtExecutable, NtExecutableResource, Resource } from 'resedit'
import { filesOf } from '../packed-files.js'
import { installInstallerMaker, root, run } from '../setup.js'
import { windowsIcon } from './icon.js'
import { title, writeInstallation } from './installation.js'
import { nodeProgram } from './node-program.js'

/** By the numbers of Windows: programs with windows of their own, facts of a version, and the language of the texts. */
const windowed = 2
const versionFacts = 16
const chinese = { lang: 0x804, codepage: 1200 }

/** A version as Windows wants it. */
const fourNumbers = version =>
  [...version.split('.').map(part => Number.parseInt(part, 10) || 0), 0, 0, 0].slice(0, 4)

/** Node.js as a program of ours: it opens no console, and has our icon and name. Its signature is gone then. */
function ownProgram(icons, version) {
  const program = NtExecutable.from(readFileSync(nodeProgram('win32-x64')), { ignoreCert: true })
  program.newHeader.optionalHeader.subsystem = windowed
  const resources = NtExecutableResource.from(program)
  const [group] = Resource.IconGroupEntry.fromEntries(resources.entries)
  Resource.IconGroupEntry.replaceIconsForResource(resources.entries, group?.id ?? 1, group?.lang ?? 0, icons)
  resources.entries = resources.entries.filter(({ type }) => type !== versionFacts)
  const info = Resource.VersionInfo.createEmpty()
  info.setFileVersion(...fourNumbers(version), chinese.lang)
  info.setProductVersion(...fourNumbers(version), chinese.lang)
  // The first is what Windows shows for the process.
  info.setStringValues(chinese, { FileDescription: title, ProductName: title, CompanyName: title })
  info.outputToResourceEntries(resources.entries)
  resources.outputResource(program)
  return Buffer.from(program.generate())
}

export async function makeInstaller(output, content, { scratch, sign }) {
  installInstallerMaker()

  const icon = await windowsIcon()
  const folder = join(scratch, 'program')
  writeInstallation(folder, content)
  const program = join(folder, `${title}.exe`)
  writeFileSync(
    program,
    ownProgram(
      Data.IconFile.from(icon).icons.map(({ data }) => data),
      content.version,
    ),
  )
  const signed = file => sign && execSync(`${sign} "${file}"`, { stdio: 'inherit' })
  signed(program)
  const iconFile = join(scratch, 'icon.ico')
  writeFileSync(iconFile, icon)
  const file = join(output, `tavomi-${content.version}.exe`)
  const size = filesOf(folder).reduce((sum, name) => sum + statSync(name).size, 0)
  const { version } = content
  const facts = {
    FOLDER: folder,
    OUTPUT: file,
    ICON: iconFile,
    VERSION: version,
    FOUR_NUMBERS: fourNumbers(version).join('.'),
    SIZE: Math.ceil(size / 1024),
  }
  if (sign) facts.SIGN = sign
  const defined = Object.entries(facts).map(([name, value]) => `-D${name}=${value}`)
  const script = join(root, 'scripts/installers/windows.nsi')
  // In another locale it cannot read Chinese names.
  const env = { ...process.env, LC_ALL: 'C.UTF-8' }
  run('makensis', ['-V2', '-INPUTCHARSET', 'UTF8', ...defined, script], { env })
  signed(file)
  return file
}
