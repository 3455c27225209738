/*
 * Gives a function that loads a library sound from the storage, decodes it and plays it. Two refs
 * hold the state: the request that counts at present, and the player that sounds. Starting another
 * sound or closing the component clears both, so a load that finishes late finds itself outdated
 * and stays silent.
 */
import { useEffect, useRef } from 'react'
import type { AudioEngine } from '#ide/audio/audio-engine'
import type { SoundPlayer } from '#ide/audio/sound-player'
import { logFailure } from '../log'
import { useSession } from '../session/use-session'
import type { SoundMaterial } from '../store/library'

/** Plays a sound of the library that no sprite has yet. Each one ends the one before, also while that still loads. */
export function useLibraryPlayback(): (material: SoundMaterial) => void {
  const { vm } = useSession()
  const current = useRef<SoundMaterial>(undefined)
  const player = useRef<SoundPlayer>(undefined)

  function stopPlayingSound() {
    current.current = undefined
    player.current?.dispose()
    player.current = undefined
  }
  useEffect(() => stopPlayingSound, [])

  return async material => {
    const audioEngine = vm.runtime.audioEngine as AudioEngine | undefined
    if (!audioEngine) {
      console.warn('no audio engine')
      logFailure('audio_engine', [], 'sound-library no audio engine, cannot play sound')
      return
    }
    stopPlayingSound()
    // A copy, so that each call has an identity of its own: a second click on the same material
    // outdates the first, too.
    const wanted = { ...material }
    current.current = wanted
    try {
      // 'abc.wav' gives the id 'abc' and the format 'wav'.
      const [assetId, dataFormat] = material.material_url!.split('.')
      const { data } = await vm.runtime.storage!.load('Sound', assetId!, dataFormat!)
      const decoded = await audioEngine.decodeSoundPlayer({ data })
      // Another sound was asked for, or the component has gone, while this one was loading.
      if (current.current !== wanted) return
      player.current = decoded
      decoded.connect(audioEngine)
      void decoded.play()
    } catch (error) {
      console.warn('The sound did not come:', error)
    }
  }
}
