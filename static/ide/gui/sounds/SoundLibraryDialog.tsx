import { useState } from 'react'
import { useIntl } from 'react-intl'
import type { SoundRecord } from '#ide/vm/sound'
import { logFailure } from '../log'
import { LibraryView } from '../materials/LibraryView'
import { type LibraryPlan, useLibrary } from '../materials/use-library'
import { useSession } from '../session/use-session'
import { libraryTypes, type Material, type SoundMaterial } from '../store/library'
import { useLibraryPlayback } from './use-library-playback'

export interface SoundLibraryProps {
  /** The picture of every sound. */
  icon: string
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
        if (chosen) void layers.whileAdding(addChosen(chosen))
        onRequestClose()
      }}
      onRequestClose={onRequestClose}
    />
  )
}
