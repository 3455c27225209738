// `node scripts/lesson-films.js [name …]`: draws the films of the lessons anew. Needs ffmpeg and Debian's Chinese fonts.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { root, setUp } from './setup.js'

const frames = 20
const [width, height] = [1280, 720]
const largest = 750_000

setUp()
const { loadSource } = await import('./load-source.js')
const { openBrowser } = await import('./open-browser.js')
const { films } = await loadSource('service/media/films/films.ts')
const { filmLength } = await loadSource('service/media/films/film.ts')
const { tune } = await loadSource('service/media/films/tune.ts')

/** The service sends a film in parts of two seconds, each of which begins with a whole picture. */
const encoding = [
  ...['-c:v', 'libx264', '-preset', 'veryslow', '-tune', 'animation', '-pix_fmt', 'yuv420p'],
  ...['-g', String(2 * frames), '-sc_threshold', '0', '-bf', '3'],
  ...['-c:a', 'aac', '-b:a', '28k', '-ac', '1', '-t', String(filmLength)],
  ...['-movflags', '+frag_keyframe+empty_moov+default_base_moof+global_sidx', '-map_metadata', '-1'],
  ...['-fflags', '+bitexact', '-flags:v', '+bitexact', '-flags:a', '+bitexact'],
]

const ffmpeg = (...options) =>
  spawn('ffmpeg', ['-y', '-loglevel', 'error', ...options], { stdio: ['pipe', 'inherit', 'inherit'] })

async function endOf(encoder) {
  const [code] = await once(encoder, 'close')
  if (code) throw new Error(`ffmpeg ended with ${code}`)
}

/** Every frame, without a loss. */
async function draw(browser, film, file) {
  const input = ['-f', 'image2pipe', '-framerate', String(frames), '-c:v', 'png', '-i', '-']
  const encoder = ffmpeg(...input, '-c:v', 'libx264rgb', '-preset', 'ultrafast', '-crf', '0', file)
  const ended = endOf(encoder)
  const page = await browser.newPage()
  await page.setViewport({ width, height })
  await page.setContent(`<body style="margin:0"><svg width="${width}" height="${height}"></svg>`)
  for (let frame = 0; frame < frames * filmLength; frame++) {
    await page.evaluate(
      drawing => {
        document.querySelector('svg').innerHTML = drawing
      },
      film(frame / frames),
    )
    const picture = await page.screenshot({ optimizeForSpeed: true })
    if (!encoder.stdin.write(picture)) await once(encoder.stdin, 'drain')
  }
  encoder.stdin.end()
  await ended
  await page.close()
}

async function make(browser, name) {
  const { film, plays, higher } = films[name]
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-film-'))
  const [sound, drawn] = [join(folder, 'tune.wav'), join(folder, 'drawn.mkv')]
  writeFileSync(sound, tune(plays, higher))
  await draw(browser, film, drawn)
  const file = join(root, `service/media/films/${name}.mp4`)
  // As sharp as fits: six more of this loss halve a film, or nearly.
  let loss = 34
  for (;;) {
    await endOf(ffmpeg('-i', drawn, '-i', sound, ...encoding, '-crf', String(loss), file))
    const { size } = statSync(file)
    if (size <= largest) break
    loss += Math.ceil(8 * Math.log2(size / largest))
  }
  rmSync(folder, { recursive: true })
  console.log(name, statSync(file).size, loss)
}

const browser = await openBrowser()
const wanted = process.argv.slice(2)
for (const name of wanted.length ? wanted : Object.keys(films)) await make(browser, name)
await browser.close()
process.exit()
