import { execFile } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { expect, test } from 'vitest'
import { packedFiles } from '../packed-files.js'
import { linuxTerminal, nodeProgram } from './node-program.js'

/** Of a filter that looks into the connections of this test. */
const key = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgIG4QkcB5EIR5jhCl
UAgsx+cgJZQxkOAZ9cYlwQsak1qhRANCAARYoAwTM55SKCoyLmYGR7Z3gy9bbG2H
kMFenLyARD4g1PFQighLfizBJSpE+yWMd3e6KOgvpi1H5+UJQMnBhIm9
-----END PRIVATE KEY-----`
const cert = `-----BEGIN CERTIFICATE-----
MIIBYTCCAQegAwIBAgIBATAKBggqhkjOPQQDAjAUMRIwEAYDVQQDDAlsb2NhbGhv
c3QwIBcNMjAwMTAxMDAwMDAwWhgPMjEyMDAxMDEwMDAwMDBaMBQxEjAQBgNVBAMM
CWxvY2FsaG9zdDBZMBMGByqGSM49AgEGCCqGSM49AwEHA0IABFigDBMznlIoKjIu
ZgZHtneDL1tsbYeQwV6cvIBEPiDU8VCKCEt+LMElKkT7JYx3d7oo6C+mLUfn5QlA
ycGEib2jSDBGMA8GA1UdEwEB/wQFMAMBAf8wFAYDVR0RBA0wC4IJbG9jYWxob3N0
MB0GA1UdDgQWBBRSTYyNxmzk0SYW9JV2hilNtqmcDTAKBggqhkjOPQQDAgNIADBF
AiBWPst5xxDNq8fG4Dh8Bgvbr2/xrEKuE6SpWdvnw5wnowIhALExE6BfwnxIZeMC
n5G9Lf+s1T59ejWrWaxw28/oe1j3
-----END CERTIFICATE-----`

const work = (address: string, trusts: boolean) => `
  import { trustSystemCertificates } from ${JSON.stringify(join(import.meta.dirname, '../../platform/shell/system-certificates.ts'))}
  if (${trusts}) trustSystemCertificates()
  console.log(await fetch(${JSON.stringify(address)}).then(reply => reply.text(), error => error.cause.code))`

test('the Node.js that comes along lets a filter look into the connections, if the computer trusts it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-filter-'))
  const store = join(folder, 'system.pem')
  writeFileSync(store, cert)
  const server = createServer({ key, cert }, (_request, reply) => reply.end('signed in'))
  await new Promise<void>(done => server.listen(0, 'localhost', done))
  const address = `https://localhost:${(server.address() as AddressInfo).port}`
  const answer = async (trusts: boolean) => {
    const args = ['--input-type=module', '-e', work(address, trusts)]
    const env = { ...process.env, SSL_CERT_FILE: store }
    const { stdout } = await promisify(execFile)(nodeProgram('linux-x64'), args, { env })
    return stdout.trim()
  }
  expect(await answer(false)).toMatch(/SELF_SIGNED|UNABLE_TO_VERIFY/)
  expect(await answer(true)).toBe('signed in')
  server.close()
  rmSync(folder, { recursive: true })
})

test('the native parts run on every Linux on which Node.js does', () => {
  const neededBy = (file: string) => {
    const versions = readFileSync(file, 'latin1').match(/(?<=GLIBC_2\.)\d+/g) ?? []
    return Math.max(...versions.map(Number))
  }
  const native = packedFiles(join(import.meta.dirname, '../..'), 'linux')
    .map(({ file }: { file: string }) => file)
    .filter((file: string) => file.endsWith('.glibc.node'))
  expect(native).not.toEqual([])
  for (const file of [linuxTerminal(), ...native])
    expect(neededBy(file), file).toBeLessThanOrEqual(neededBy(nodeProgram('linux-x64')))
})
