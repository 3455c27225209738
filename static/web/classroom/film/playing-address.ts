import { $Ajax } from '../../shell/server-api'

const firstPause = 1000
const longestPause = 30_000

/** Asks for the address of a video, again and again as long as it is wanted. */
export async function playingAddress(id: unknown, isWanted: () => boolean): Promise<string | undefined> {
  for (let pause = firstPause; isWanted(); pause = Math.min(pause * 2, longestPause)) {
    try {
      const { video_hls } = await $Ajax.GetVideoUrl({ params: { video_id: id } })
      if (video_hls) return video_hls
    } catch (failure) {
      console.warn('videoinit:', failure)
    }
    await new Promise(done => setTimeout(done, pause))
  }
}
