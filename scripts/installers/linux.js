// The folder that runs on a Linux computer, and its archive.
import { chmodSync, constants, copyFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { run } from '../setup.js'
import { title, writeInstallation } from './installation.js'
import { nodeProgram } from './node-program.js'

/** It may be called by a link, from anywhere, and by a session that knows no programs. */
const starter = `#!/bin/sh
folder=$(PATH=/usr/bin:/bin readlink -f "$0")
folder=\${folder%/*}
exec "$folder/node" "$folder/start.js" "$@"
`

/**
 * For a double click. The client itself joins the menu when it has been started once. In place of "%k" some file managers
 * give the file, others its folder, cut up at its spaces.
 */
export const entry = `[Desktop Entry]
Type=Application
Name=打开${title}
Exec=/bin/sh -c 'f="$0\${1:+ $*}"; for p in "$f" "\${f%%/*}"; do test -x "$p/${title}" && exec "$p/${title}"; done' %k
Terminal=false
`

export function writeLinuxFolder(folder, content) {
  writeInstallation(folder, content)
  const program = join(folder, 'node')
  // The one that is there may be running.
  rmSync(program, { force: true })
  copyFileSync(nodeProgram('linux-x64'), program, constants.COPYFILE_FICLONE)
  for (const [name, text] of [
    [title, starter],
    [`${title}.desktop`, entry],
  ])
    writeFileSync(join(folder, name), text)
  for (const name of ['node', title, `${title}.desktop`]) chmodSync(join(folder, name), 0o755)
}

export function makeInstaller(output, content, { scratch }) {
  writeLinuxFolder(join(scratch, title), content)
  const file = join(output, `tavomi-${content.version}-linux.tar.gz`)
  run('tar', ['--owner=0', '--group=0', '-czf', file, '-C', scratch, title])
  return file
}
