/*
 * Shows the library's sounds, plays the one that is clicked, and hands over the last clicked one
 * on confirmation. A click sets the chosen state and starts the preview; confirming turns the
 * chosen material into a SoundRecord, which onNewSound has to complete. The preview keeps two
 * refs, the material wanted last and its player, so that a slow load can tell that it was
 * overtaken.
 */
import { useEffect, useRef, useState } from 'react'
import { useIntl } from 'react-intl'
import type { AudioEngine } from '#ide/audio/audio-engine'
import type { SoundPlayer } from '#ide/audio/sound-player'
import type { SoundRecord } from '#ide/vm/sound'
import { logFailure } from '../log'
import { LibraryView } from '../materials/LibraryView'
import { type LibraryPlan, useLibrary } from '../materials/use-library'
import { useSession } from '../session/use-session'
import { libraryTypes, type Material, type SoundMaterial } from '../store/library'

export interface SoundLibraryProps {
  /** The picture of every sound. */
  icon: string
  /**
   * The record must carry a soundId once this resolves, else the dialog tells of a failed load.
   */
  onNewSound(sound: SoundRecord): Promise<void>
  onRequestClose(): void
}

const { sound } = libraryTypes

const plan: LibraryPlan = {
  categories: ({ audios = [] }) => [
    { title: '声音', type: sound, iconName: 'icon-sound', list: audios, isFolded: false },
  ],
  searchTypes: sound,
  noteFailure(error) {
    console.warn('network error:', error)
    logFailure('network_exception', [], 'getMaterialsMenu exception')
  },
}

/** The school's sounds. */
export function SoundLibraryDialog({ icon, onNewSound, onRequestClose }: SoundLibraryProps) {
  const { layers } = useSession()
  const { formatMessage } = useIntl()
  const library = useLibrary(plan)
  const [chosen, setChosen] = useState<SoundMaterial>()
  const preview = useLibraryPlayback()

  function handleItemSelect(material: Material) {
    if (material.type !== sound) return
    setChosen(material)
    preview(material)
  }
  async function addChosen({ title, material_url, json }: SoundMaterial) {
    // Fields of json come last, so a name or md5 in there wins over title and material_url.
    const added: SoundRecord = { name: title, md5: material_url, ...json }
    await onNewSound(added)
    if (!added.soundId) layers.customAlert('素材加载失败，请检查网络')
  }

  return (
    <LibraryView
      id="soundLibrary"
      title={formatMessage({ id: 'gui.soundLibrary.chooseASound', defaultMessage: 'Choose a Sound' })}
      icon={icon}
      hideUploadBtn
      {...library}
      onItemSelected={handleItemSelect}
      onDone={() => {
        // Not awaited: the dialog closes at once while the adding goes on.
        if (chosen) void layers.whileAdding(addChosen(chosen))
        onRequestClose()
      }}
      onRequestClose={onRequestClose}
    />
  )
}

/** Plays a sound of the library that no sprite has yet. Each one ends the one before, also while that still loads. */
function useLibraryPlayback(): (material: SoundMaterial) => void {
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
    // A fresh copy marks this very click. With the material itself, two quick clicks on one sound
    // would look the same, and both loads would play.
    const wanted = { ...material }
    current.current = wanted
    try {
      // For example, 'whole.wav' gives the id 'whole' and the format 'wav'.
      const [assetId, dataFormat] = material.material_url!.split('.')
      const { data } = await vm.runtime.storage!.load('Sound', assetId!, dataFormat!)
      const decoded = await audioEngine.decodeSoundPlayer({ data })
      // Another click or the unmounting has changed the mark during the awaits.
      if (current.current !== wanted) return
      player.current = decoded
      decoded.connect(audioEngine)
      void decoded.play()
    } catch (error) {
      console.warn('The sound did not come:', error)
    }
  }
}
