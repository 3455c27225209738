/*
 * Times the camera's way to the stage against a plain canvas drawing and texture upload of the
 * same size, and returns the ratio of the two medians. `measure` runs inside the opened editor
 * page, and the default export handles the browser around it.
 */
import type { IdePage } from '#ide/gui/page'
import type { RenderWebGL } from '#ide/render/renderer'
import { closeSharedBrowser, sharedBrowser } from './harness/browser'
import { projectOpen } from './harness/class-ide'

/**
 * `measure` is sent to the page as source text, so it can use page globals like this one but no
 * imported values.
 */
declare const store: NonNullable<IdePage['store']>

/** A frame on its way to the stage beside the bare drawing and uploading of the same picture. */
async function measure(): Promise<number> {
  const { vm } = store.getState().scratchGui
  const renderer = vm!.renderer as RenderWebGL
  const video = vm!.runtime.ioDevices.video!
  await video.enableVideo()
  while (!video.videoReady) await new Promise(done => setTimeout(done, 20))
  const skin = renderer._allDrawables.find(drawable => drawable?.group === 'video')!.skin!
  const { gl } = renderer
  const picture = document.createElement('video')
  picture.srcObject = await navigator.mediaDevices.getUserMedia({ video: true })
  await picture.play()
  const canvas = Object.assign(document.createElement('canvas'), { width: 960, height: 720 })
  const context = canvas.getContext('2d')!
  const texture = gl.createTexture()
  const pixel = new Uint8Array(4)
  // Waits until everything is drawn.
  const finish = () => gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel)
  // The first `finish` keeps earlier drawing off the clock; the second makes the graphics work
  // count, not just the issuing of commands.
  const time = (draw: () => void) => {
    finish()
    const start = performance.now()
    draw()
    finish()
    return performance.now() - start
  }
  const ours: number[] = []
  const bare: number[] = []
  // Both ways are timed in the same turn, so a slow spell of the machine weighs on both.
  for (let turn = 0; turn < 60; turn++) {
    // The camera keeps a picture for a moment.
    await new Promise(done => setTimeout(done, 40))
    ours.push(
      time(() => {
        video.drawPreview()
        skin.getTexture()
      }),
    )
    bare.push(
      time(() => {
        context.drawImage(picture, 0, 0, 960, 720)
        gl.bindTexture(gl.TEXTURE_2D, texture)
        gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, canvas)
      }),
    )
  }
  // Index 30 of 60 sorted times is the upper of the two middle ones; a few outliers don't move it.
  const median = (times: number[]) => times.toSorted((one, other) => one - other)[30]!
  return median(ours) / median(bare)
}

export default async () => {
  const browser = await sharedBrowser()
  const page = await browser.newPage()
  await page.goto('http://127.0.0.1/static/ide/index.html')
  await projectOpen(page)
  const ratio = await page.evaluate(measure)
  await closeSharedBrowser()
  return [{ name: "the camera's picture on the stage, against drawing and uploading it", ratio, limit: 2 }]
}
