// The application for macOS, for both kinds of processor.
import { copyFileSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { zipSync } from 'fflate'
import { filesOf } from '../packed-files.js'
import { macIcon } from './icon.js'
import { title, writeInstallation } from './installation.js'
import { nodeProgram } from './node-program.js'

/** An update lies in the user's folder: within the application it would break its signature. */
const starter = `#!/bin/sh
export TAVOMI_UPDATES="\${TAVOMI_FOLDER:-$HOME/Library/Application Support/tavomi}/application"
folder="\${0%/*}/../Resources"
exec "$folder/node-$(/usr/bin/uname -m)" "$folder/start.js" "$@"
`

/**
 * The browser asks for camera and microphone in the application's name. A starter that is a script would count as one for
 * Intel's processors alone. Its windows, and the picture in the dock, are the browser's.
 */
const facts = version => `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
  <key>CFBundlePackageType</key><string>APPL</string>
  <key>CFBundleIdentifier</key><string>com.velqis.tavomi-mac</string>
  <key>CFBundleName</key><string>${title}</string>
  <key>CFBundleDisplayName</key><string>${title}</string>
  <key>CFBundleExecutable</key><string>tavomi</string>
  <key>CFBundleIconFile</key><string>icon</string>
  <key>CFBundleVersion</key><string>${version}</string>
  <key>CFBundleShortVersionString</key><string>${version}</string>
  <key>CFBundleDevelopmentRegion</key><string>zh_CN</string>
  <key>LSArchitecturePriority</key><array><string>arm64</string><string>x86_64</string></array>
  <key>LSMinimumSystemVersion</key><string>13.5</string>
  <key>LSUIElement</key><true/>
  <key>NSCameraUsageDescription</key><string>上课时，老师能看到你。</string>
  <key>NSMicrophoneUsageDescription</key><string>上课时，老师能听到你。</string>
</dict>
</plist>
`

/** Unpacked by a double click, files keep the right to run. */
function zipped(folder) {
  const entries = filesOf(folder).map(file => {
    const attributes = { os: 3, attrs: statSync(file).mode << 16 }
    return [relative(folder, file), [new Uint8Array(readFileSync(file)), attributes]]
  })
  return zipSync(Object.fromEntries(entries))
}

export async function makeInstaller(output, content, { scratch }) {
  const folder = join(scratch, `${title}.app/Contents`)
  const resources = join(folder, 'Resources')
  writeInstallation(resources, content)
  writeFileSync(join(resources, 'icon.icns'), await macIcon())
  const programs = { 'node-arm64': 'darwin-arm64', 'node-x86_64': 'darwin-x64' }
  // Unchanged, since Apple's processors refuse a program whose signature is broken.
  for (const [name, kind] of Object.entries(programs)) copyFileSync(nodeProgram(kind), join(resources, name))
  writeFileSync(join(folder, 'Info.plist'), facts(content.version))
  mkdirSync(join(folder, 'MacOS'))
  writeFileSync(join(folder, 'MacOS/tavomi'), starter, { mode: 0o755 })
  const file = join(output, `tavomi-${content.version}-macos.zip`)
  writeFileSync(file, zipped(scratch))
  return file
}
