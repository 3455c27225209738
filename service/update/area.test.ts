/*
 * Runs the update area alone on a folder of small files that hold their own names, and asks it
 * over HTTP. The upgrade check answers with a package's name; the installer's address is fetched,
 * so that the text shows which file came.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { startService } from '../core/service'
import { update } from './area'

test('each system gets the newest package and installer of its own', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-service-'))
  const { origin, control, close } = await startService({ folder, areas: [update] })
  const packages = control.areas.update.folder
  mkdirSync(join(packages, 'installers'))
  // Compared as text, 1.9.0 would come after 1.10.0. The numbers have to be compared part by part.
  for (const name of ['1.9.0-win32.zip', '1.10.0-win32.zip', '2.0.0-darwin.zip', '3.0.0-linux.zip'])
    writeFileSync(join(packages, `tavomi-${name}`), name)
  for (const name of ['1.9.0.exe', '1.10.0.exe', '2.0.0-macos.zip'])
    writeFileSync(join(packages, 'installers', `tavomi-${name}`), name)

  const offered = async (request: object) => {
    const body = JSON.stringify({ ...request, version: '1.0.0' })
    // The upgrade check asks for a student, so it needs a session's token. The installers are
    // asked for without one.
    const headers = { 'content-type': 'application/json', token: control.sessions.start(1) }
    const reply = await fetch(`${origin}/v1/student/student/check_upgrade`, { method: 'POST', headers, body })
    return (await reply.json()).data.new_version_info.resource_url
  }
  expect(await offered({ platform: 3 })).toBe('tavomi-1.10.0-win32.zip')
  expect(await offered({ platform: 2 })).toBe('tavomi-2.0.0-darwin.zip')
  // Platform 3 alone means win32; the system's name makes it linux.
  expect(await offered({ platform: 3, system: 'linux' })).toBe('tavomi-3.0.0-linux.zip')

  const installer = async (platform: string) => {
    const latest = `${origin}/v1/scratch-server/student/softwares:latest?platform=${platform}`
    const { software } = await (await fetch(latest)).json()
    return software && (await fetch(software.resource_url)).text()
  }
  // An unknown platform has no installer, and its null is passed on without a download.
  expect(await Promise.all(['WIN32', 'MAC', 'other'].map(installer))).toEqual([
    '1.10.0.exe',
    '2.0.0-macos.zip',
    null,
  ])
  await close()
  rmSync(folder, { recursive: true })
})
