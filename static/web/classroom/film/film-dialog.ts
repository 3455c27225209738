import { nextTick, reactive } from 'vue'
import { onEvent } from '#common/click-events'
import { askSignedIn } from '../../shell/entry/sign-in-again'
import type { VideoItem } from '../../shell/player/player-props'
import type VVideo from '../../shell/player/VVideo.vue'
import { $Ajax } from '../../shell/server-api'
import { agrees } from '../../shell/services/message-box'
import { logInClass } from '../../shell/services/tracker'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'

/** The lesson playback dialog, as its component draws it. */
export const preview = reactive({
  data: null as VideoItem | null,
  previewDig: false,
  /** It fills the screen. */
  full: false,
  /** A video has been asked for, and is still to come. */
  opening: false,
  hasLimit: false,
  inputLimitTime: 0,
  /** Where the student was when the dialog closed last; callers go on from there. */
  videoCurrentTime: 0,
})

type Player = InstanceType<typeof VVideo>
let player: Player | undefined
/** Counts what was asked for and put away: the address of a video may come when nobody wants it any more. */
let latest = 0

/** The component hands over its player when it stands, and nothing when it goes. */
export function holdPlayer(next: unknown): void {
  if (next) player = next as Player
}

/** Asks as long as the student wants to; undefined when not any more. */
async function addressOf(item: VideoItem, own: number): Promise<string | undefined> {
  if (item.hls_url || !item.id) return item.hls_url ?? item.url ?? undefined
  try {
    const { video_hls } = await askSignedIn(() => $Ajax.GetVideoUrl({ params: { video_id: item.id } }))
    if (video_hls) return video_hls
  } catch {}
  if (own !== latest) return
  if (await agrees({ title: '提示', msg: '播放失败,点击重试' })) return addressOf(item, own)
}

export const $preview = {
  async show(item: VideoItem, hasLimit = false, currentTime = 0, inputLimitTime = 0): Promise<void> {
    const own = ++latest
    preview.opening = item.type === 'VIDEO'
    await nextTick()
    if (item.type !== 'VIDEO') return
    const url = await addressOf(item, own)
    if (own !== latest) return
    preview.opening = false
    if (!url) return
    const data = { ...item, url }
    Object.assign(preview, {
      hasLimit,
      inputLimitTime,
      data,
      previewDig: true,
    })
    await nextTick()
    await player?.init(item.pauses ?? [], hasLimit, currentTime)
  },
  /** Goes on with the last video. */
  async open(): Promise<void> {
    const { previewDig, data, hasLimit, videoCurrentTime, inputLimitTime } = preview
    if (previewDig) $preview.play()
    else if (data) await $preview.show(data, hasLimit, videoCurrentTime, inputLimitTime)
  },
  play: () => $preview.toggleVideoPlay(true),
  pause: () => $preview.toggleVideoPlay(false),
  toggleVideoPlay(play: boolean): void {
    if (!preview.previewDig || !preview.data) return
    if (play) player?.play().catch(() => {})
    else player?.pause()
  },
  close(): void {
    latest++
    preview.opening = false
    if (!player) return
    preview.videoCurrentTime = player.nowTime
    player.close()
    preview.previewDig = preview.full = false
    player = undefined
  },
  handleClose(): void {
    $preview.close()
    onEvent('clik_ide_tvmoczpt_home_in class_play back video', '种类：关闭回放视频按钮')
    logInClass(TrackerEvent.LOOK_BACK_VIDEO, '关闭回看视频')
  },
}
