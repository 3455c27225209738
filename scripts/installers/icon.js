// The application's icon in the form that each system wants, drawn by the browser.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { openBrowser } from '../open-browser.js'
import { root } from '../setup.js'

/** PNG pictures of these sizes. */
async function draw(sizes) {
  const svg = readFileSync(join(root, 'common/icon.svg'), 'utf8')
  const browser = await openBrowser()
  const page = await browser.newPage()
  const pictures = []
  for (const size of sizes) {
    await page.setViewport({ width: size, height: size })
    await page.setContent(`<style>* { margin: 0 } svg { display: block; height: 100vh }</style>${svg}`)
    pictures.push({ size, png: Buffer.from(await page.screenshot({ omitBackground: true })) })
  }
  await browser.close()
  return pictures
}

export async function windowsIcon() {
  const pictures = await draw([16, 24, 32, 48, 64, 128, 256])
  const header = Buffer.alloc(6 + 16 * pictures.length)
  header.writeUInt16LE(1, 2)
  header.writeUInt16LE(pictures.length, 4)
  let offset = header.length
  for (const [index, { size, png }] of pictures.entries()) {
    const entry = 6 + 16 * index
    // 0 stands for 256.
    header.writeUInt8(size % 256, entry)
    header.writeUInt8(size % 256, entry + 1)
    header.writeUInt16LE(1, entry + 4)
    header.writeUInt16LE(32, entry + 6)
    header.writeUInt32LE(png.length, entry + 8)
    header.writeUInt32LE(offset, entry + 12)
    offset += png.length
  }
  return Buffer.concat([header, ...pictures.map(({ png }) => png)])
}

/** The names that macOS has for its sizes. */
const kinds = { 32: 'ic11', 64: 'ic12', 128: 'ic07', 256: 'ic08', 512: 'ic09', 1024: 'ic10' }

export async function macIcon() {
  const pictures = await draw(Object.keys(kinds).map(Number))
  const entry = (kind, content) => {
    const header = Buffer.from(`${kind}0000`)
    header.writeUInt32BE(content.length + 8, 4)
    return Buffer.concat([header, content])
  }
  return entry('icns', Buffer.concat(pictures.map(({ size, png }) => entry(kinds[size], png))))
}
