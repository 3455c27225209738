import { $Ajax } from '../../core/api/ajax'

/** The address of a video; most records have only its id. */
export async function videoAddress(video: { id?: number; video_url?: string } | undefined): Promise<string> {
  if (!video) return ''
  if (video.video_url || !video.id) return video.video_url ?? ''
  const { video_url } = await $Ajax.GetVideoUrl({ params: { video_id: video.id } })
  if (!video_url) throw new Error('The service names no address for the video')
  return video_url
}
