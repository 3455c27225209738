/*
 * Builds the buttons of the sound menu: choosing from the library, uploading a file and recording.
 * The library and the recorder are only opened through the store, while an upload is handled here.
 * An uploaded file is first stored as an asset, then decoded as a trial, and only then handed to
 * `onNewSound`.
 */
import { useRef } from 'react'
import { useIntl } from 'react-intl'
import type { SoundRecord } from '#ide/vm/sound'
import { handleFileUpload, type ImportedAsset, soundUpload } from '../assets/import-file'
import type { ActionMenuButton } from '../kit/ActionMenu'
import { iPadApp } from '../kit/device'
import { useSession } from '../session/use-session'
import { openSoundLibrary, openSoundRecorder } from '../store/modals'
import { damagedSound } from './add-sound'

/** The ways to add a sound. */
export function useAddButtons(
  onNewSound: (sound: SoundRecord) => Promise<void>,
): [ActionMenuButton, ...ActionMenuButton[]] {
  const { vm, store, layers, handleLoading } = useSession()
  const { formatMessage } = useIntl()
  const fileInput = useRef<HTMLInputElement>(null)

  // Called by `soundUpload` with the imported asset, whose bytes must be in the storage by then.
  async function addFile(sound: ImportedAsset) {
    const { audioEngine, storage } = vm.runtime
    try {
      const { data } = storage!.get(sound.assetId)!
      // The decoded player is thrown away: only a failure matters, which ends in the alert instead
      // of a new sound. Without an audio engine there is no trial.
      await audioEngine?.decodeSoundPlayer({ ...sound, data })
    } catch (error) {
      console.warn(error)
      layers.customAlert(damagedSound)
      return
    }
    await onNewSound(sound)
  }
  const handleSoundUpload = (input: HTMLInputElement) =>
    handleFileUpload(input, async (data, mimeType, name) => {
      handleLoading(true, '音频加载中')
      await soundUpload(data as ArrayBuffer, mimeType, name, vm.runtime.storage!, addFile)
      handleLoading(false)
    })

  // Shared by the main button and the menu's last entry, which differ only in their icon.
  const fromLibrary = {
    title: formatMessage({ id: 'gui.soundTab.addSoundFromLibrary', defaultMessage: 'Choose a Sound' }),
    onClick: () => void store.dispatch(openSoundLibrary()),
  }
  const main: ActionMenuButton = { ...fromLibrary, iconName: 'plus' }
  // The iPad app gets the library alone, with neither upload nor recorder.
  if (iPadApp) return [main]
  return [
    main,
    {
      title: formatMessage({ id: 'gui.soundTab.fileUploadSound', defaultMessage: 'Upload Sound' }),
      iconName: 'upload',
      // Needs the menu to have attached the ref that goes along in this same entry.
      onClick: () => fileInput.current!.click(),
      fileInput,
      fileAccept: '.wav, .mp3',
      fileChange: ({ target }) => void handleSoundUpload(target),
    },
    {
      title: formatMessage({ id: 'gui.soundTab.recordSound', defaultMessage: 'Record' }),
      iconName: 'microphone',
      onClick: () => store.dispatch(openSoundRecorder()),
    },
    { ...fromLibrary, iconName: 'library' },
  ]
}
