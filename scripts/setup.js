// Makes a fresh machine ready: packages and a browser. Needs nothing that has to be installed.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { allowTerminal } from './packed-files.js'

export const root = dirname(dirname(fileURLToPath(import.meta.url)))
const cache = join(root, '.cache')

export function run(command, args, options = {}) {
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options })
  if (error) throw error
  if (status !== 0) process.exit(status ?? 1)
}

/** The packages are in place when the lock file is the one that they were installed from. */
function installPackages() {
  const lock = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex')
  const stamp = join(root, 'node_modules', '.installed-from')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === lock) return
  const quiet = ['--no-audit', '--no-fund', '--loglevel=error']
  // On Windows npm is a script, which only a shell can start.
  const shell = process.platform === 'win32'
  const clean = spawnSync('npm', ['ci', ...quiet], { cwd: root, stdio: 'inherit', shell })
  // The lock file may lack the native packages of another system.
  if (clean.status !== 0) run('npm', ['install', '--no-save', ...quiet], { shell })
  writeFileSync(stamp, lock)
}

const names = ['google-chrome', 'google-chrome-stable', 'chromium', 'chromium-browser', 'microsoft-edge']

function onPath(name) {
  return (process.env.PATH ?? '').split(':').some(folder => folder && existsSync(join(folder, name)))
}

const mayInstall = () =>
  process.platform === 'linux' && process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')

/** Answers whether it has worked. Another installation is waited for: some of its locks make the program give up at once. */
function aptGet(...args) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive', LC_ALL: 'C.UTF-8' }
  const end = Date.now() + 10 * 60_000
  for (;;) {
    const { status, stderr } = spawnSync('apt-get', ['-qq', ...args], { env, encoding: 'utf8' })
    if (status === 0) return true
    if (!/ lock /.test(stderr) || Date.now() > end) {
      console.error(stderr)
      return false
    }
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 2000)
  }
}

export const installDebian = (...packages) => aptGet('update') && aptGet('install', '-y', ...packages)

/** Debian's browser is installed when we may do so; elsewhere the client says what it misses when it starts. */
function installBrowser() {
  if (process.env.TAVOMI_BROWSER || names.some(onPath) || !mayInstall()) return
  console.log('Installing a browser and Chinese fonts …')
  if (installDebian('chromium', 'fonts-noto-cjk')) return
  console.error('No browser could be installed: install the packages chromium and fonts-noto-cjk.')
  process.exit(1)
}

/** What brings programs to the robot; everything else works without it. */
function installRobotTools() {
  if (!mayInstall() || ['avrdude', 'avr-gcc'].every(onPath)) return
  console.log('Installing the robot compiler …')
  if (!installDebian('avrdude', 'arduino-core-avr'))
    console.error('Programs for the robot need the packages avrdude and arduino-core-avr.')
}

/** What makes the Windows installer. */
export function installInstallerMaker() {
  if (onPath('makensis')) return
  if (mayInstall() && installDebian('nsis')) return
  console.error('The Windows installer needs the package nsis.')
  process.exit(1)
}

export function setUp() {
  mkdirSync(cache, { recursive: true })
  installPackages()
  allowTerminal(root)
  installBrowser()
  installRobotTools()
}
