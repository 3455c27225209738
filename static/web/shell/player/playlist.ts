import type Hls from 'hls.js'
import type { ErrorData } from 'hls.js'
import { Emitter } from '#common/emitter'

/** Seconds that are loaded ahead. */
const ahead = 60

/** Milliseconds until a piece whose answer has begun must have brought its first bytes; then each further one counts. */
const firstBytes = 30_000

/** Whoever loads films ahead makes room for one that opens. */
export const playlists = new Emitter<{ opens: [] }>()

export interface PlaylistError {
  /** Name of the error, as the log keeps it. */
  details: string
  network: boolean
  fatal: boolean
  /** Seconds that were loaded ahead, when known. */
  buffer?: number
  /** End of the piece that is being played; none before the first. */
  endDTS?: number
}

export interface PlaylistListener {
  /** The list itself can't be had: it has to be opened again. */
  missing(): void
  stalled(): void
  error(error: PlaylistError): void
}

export function isPlaylist(address: string): boolean {
  return address.includes('.m3u8')
}

/** Plays a playlist in a media element, and gets over what interrupts it. Hands back what ends it. */
export async function openPlaylist(
  video: HTMLVideoElement,
  address: string,
  { missing, stalled, error }: PlaylistListener,
): Promise<() => void> {
  playlists.emit('opens')
  const [{ default: Player, ErrorDetails, ErrorTypes, Events }, { PieceLoader }] = await Promise.all([
    import('hls.js'),
    import('./piece-loader'),
  ])
  const player: Hls = new Player({
    maxBufferLength: ahead,
    maxMaxBufferLength: ahead,
    loader: PieceLoader,
    fragLoadPolicy: {
      default: { ...Player.DefaultConfig.fragLoadPolicy.default, maxLoadTimeMs: firstBytes },
    },
  })
  let nudged: ReturnType<typeof setTimeout> | undefined

  function recover({ type, details, fatal }: ErrorData): void {
    if (details === ErrorDetails.BUFFER_STALLED_ERROR) stalled()
    if (details === ErrorDetails.BUFFER_NUDGE_ON_STALL) {
      clearTimeout(nudged)
      nudged = setTimeout(() => {
        if (video.readyState === HTMLMediaElement.HAVE_METADATA) player.recoverMediaError()
      }, 5000)
    }
    if (!fatal) return
    if (type === ErrorTypes.MEDIA_ERROR) player.recoverMediaError()
    else if (type !== ErrorTypes.NETWORK_ERROR) return
    else if (/^(manifest|level)/.test(details)) missing()
    else player.startLoad()
  }

  /** End of the piece that is being played. */
  let endDTS: number | undefined
  player.on(Events.FRAG_CHANGED, (_name, { frag }) => {
    endDTS = frag.endDTS
  })
  player.on(Events.ERROR, (_name, data) => {
    recover(data)
    error({
      details: data.details,
      network: data.type === ErrorTypes.NETWORK_ERROR,
      fatal: data.fatal,
      buffer: data.buffer,
      endDTS,
    })
  })
  player.attachMedia(video)
  player.loadSource(address)
  return () => {
    clearTimeout(nudged)
    player.destroy()
  }
}
