/*
 * Plays the sounds of the sound list through the VM and tells which one is playing. The id is
 * state, for drawing; the way to end the sound is kept in a ref beside it. `stopPlayingSound`
 * clears both, and runs before a new sound, at a program's start and on unmounting.
 */
import { useEffect, useRef, useState } from 'react'
import type { PlayableSound } from '../asset-list/use-tile-playback'
import { logFailure } from '../log'
import { useSession } from '../session/use-session'
import { damagedSound } from './add-sound'

/** Plays one sound of the edited target at a time, until a program starts. */
export function useListPlayback() {
  const { vm, layers } = useSession()
  const [playingSoundId, setPlayingSoundId] = useState<string | null>(null)
  const end = useRef<() => void>(undefined)

  function stopPlayingSound() {
    end.current?.()
    end.current = undefined
    setPlayingSoundId(null)
  }

  function playingSound({ soundId }: PlayableSound) {
    if (!vm.runtime.audioEngine) {
      console.warn('no audio engine')
      logFailure('audio_engine', [], 'sound-tab no audio engine, cannot play sound')
      return
    }
    // Comes before the check of the id, so a tile without a file also ends the sound before it.
    stopPlayingSound()
    // Its file did not come.
    if (!soundId) return layers.customAlert(damagedSound)
    const playing = vm.playSound(soundId)
    // Waits for the start: a sound stopped while it is still on its way ends as soon as it has
    // begun.
    end.current = () => void playing.then(played => played?.bank.stop(played.target, played.id))
    setPlayingSoundId(soundId)
  }

  useEffect(() => {
    const off = vm.on('PROJECT_RUN_START', stopPlayingSound)
    return () => {
      off()
      stopPlayingSound()
    }
  }, [vm])

  return { playingSoundId, playingSound, stopPlayingSound }
}
