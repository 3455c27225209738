import { useEffect, useRef, useState } from 'react'
import type { AudioBufferPlayer } from '#ide/audio/audio-buffer-player'

/** Plays for a dialog, one sound at a time, and no longer than the dialog is open. */
export function useDialogPlayback() {
  /** A fraction of the sound; null while nothing plays. */
  const [playhead, setPlayhead] = useState<number | null>(null)
  const playing = useRef<AudioBufferPlayer>(undefined)
  const isOpen = useRef(true)

  function stop() {
    playing.current?.stop()
    playing.current = undefined
    setPlayhead(null)
  }
  function play(player: AudioBufferPlayer, start = 0, end = 1) {
    stop()
    if (!isOpen.current) return
    playing.current = player
    player.play(start, end, setPlayhead, stop)
  }
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
      stop()
    }
  }, [])

  return { playhead, play, stop }
}
