import { useEffect, useRef, useState } from 'react'

export interface PlayableSound {
  soundId?: string
}

interface SoundPlayback {
  sound: PlayableSound | undefined
  /** The sound's length, written out. */
  seconds: string | number | undefined
  /** What the list plays now. */
  playingSoundId?: string | null
  playSound?(sound: PlayableSound): void
  stopPlaySound?(): void
}

/** Plays a tile's sound once, or stops it. */
export function useTilePlayback({ sound, seconds, playingSoundId, playSound, stopPlaySound }: SoundPlayback) {
  const [started, setStarted] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const playing = useRef(playingSoundId)
  playing.current = playingSoundId
  useEffect(() => () => clearTimeout(timer.current), [])

  function handlePlayStop(): void {
    clearTimeout(timer.current)
    const starts = sound !== undefined && sound.soundId !== playingSoundId
    setStarted(starts)
    if (!starts) {
      stopPlaySound?.()
      return
    }
    playSound?.(sound)
    timer.current = setTimeout(() => {
      setStarted(false)
      // By now the list may play another tile's sound.
      if (playing.current === sound.soundId) stopPlaySound?.()
    }, Number(seconds) * 1000)
  }

  return { handlePlayStop, soundPlaying: started && sound?.soundId === playingSoundId }
}
