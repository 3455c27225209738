import { ref } from 'vue'
import { useRouter } from 'vue-router'
import type { LessonVideo } from '#common/school/lesson'
import { $Ajax } from '../../core/api/ajax'
import { useRetriedLoad } from '../../core/retried-load'

type AddressedVideo = Partial<Pick<LessonVideo, 'id' | 'video_url'>>

/** Most records have only the video's id. */
async function addressOf({ id, video_url }: AddressedVideo): Promise<string> {
  if (video_url || !id) return video_url ?? ''
  const reply = await $Ajax.GetVideoUrl({ params: { video_id: id } })
  if (!reply.video_url) throw new Error('The service names no address for the video')
  return reply.video_url
}

/**
 * The address of the video that a page shows; undefined until it is known, empty without a video.
 * @param record what the page was handed; after a reload there is none, and the page leads home
 */
export function useVideoAddress(record: unknown, video: AddressedVideo | undefined) {
  const videoUrl = ref<string>()
  const { failed, load } = useRetriedLoad(async () => {
    videoUrl.value = video ? await addressOf(video) : ''
  })
  if (record) load()
  else useRouter().replace({ name: 'home' })
  return { videoUrl, failed, load }
}
