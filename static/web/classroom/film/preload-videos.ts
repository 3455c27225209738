import { relayed } from '#common/relay'
import type { LessonVideo } from '#common/school/lesson'
import { playlists } from '../../shell/player/playlist'
import { $Ajax } from '../../shell/server-api'

const ahead = 3

/** Addresses of a playlist's pieces, as a player makes them out of its lines. */
export function piecesOf(playlist: string, address: string): string[] {
  const lines = playlist.split(/\r?\n/).map(line => line.trim())
  return lines.filter(line => line && !line.startsWith('#')).map(line => new URL(line, address).href)
}

/**
 * Brings the beginnings of the lesson's videos into the browser's cache, one after the other. Whatever fails ends it:
 * the player loads for itself.
 */
export async function preloadVideos(videos: LessonVideo[]): Promise<void> {
  const inOrder = videos.toSorted((one, other) => (one.order_num ?? 0) - (other.order_num ?? 0))
  let present = new AbortController()
  // The cache lets a player wait for a request that is under way, even if its connection has died.
  const end = playlists.on('opens', () => present.abort())
  try {
    for (const { id } of inOrder) {
      present = new AbortController()
      const { signal } = present
      const hasCome = await preload(id, signal).catch(() => signal.aborted)
      if (!hasCome) return
    }
  } finally {
    end()
  }
}

async function preload(id: LessonVideo['id'], signal: AbortSignal): Promise<boolean> {
  const { video_hls } = await $Ajax.GetVideoUrl({ params: { video_id: id } })
  if (!video_hls) return false
  const reply = await fetch(relayed(video_hls), { signal })
  if (!reply.ok) return false
  // The player asks under the same addresses, to the letter.
  const pieces = piecesOf(await reply.text(), reply.url)
  for (const piece of new Set(pieces.slice(0, ahead)))
    await fetch(relayed(piece), { signal }).then(answer => answer.arrayBuffer())
  return pieces.length > 0
}
