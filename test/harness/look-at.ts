/** Runs in a page: size of a picture, and whether it moves. */
export async function lookAt(selector: string): Promise<[size: string, moves: boolean]> {
  const video = document.querySelector<HTMLVideoElement>(selector)
  // The width is 0 until the video knows its size, so a missing video and one not yet loaded
  // answer alike.
  if (!video?.videoWidth) return ['', false]
  const { videoWidth, videoHeight } = video
  const canvas = Object.assign(document.createElement('canvas'), { width: 80, height: 60 })
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  const look = () => {
    context.drawImage(video, 0, 0, 80, 60)
    return context.getImageData(0, 0, 80, 60).data.join()
  }
  const before = look()
  let moves = false
  // Looks up to 16 times and stops at the first difference; only a still picture takes the whole
  // 800 ms.
  for (let time = 0; time < 800 && !moves; time += 50) {
    await new Promise(done => setTimeout(done, 50))
    moves = look() !== before
  }
  return [`${videoWidth}x${videoHeight}`, moves]
}
