import { useEffect, useLayoutEffect, useState } from 'react'
import type { SoundRecord } from '#ide/vm/sound'
import { AssetPanel } from '../asset-list/AssetPanel'
import { useMirroredSelection } from '../asset-list/use-mirrored-selection'
import type { Drop } from '../drag/drop'
import { captureEvent } from '../mirror/capture'
import { useSession } from '../session/use-session'
import { closeSoundEditor, closeSoundLibrary, closeSoundRecorder, openSoundEditor } from '../store/modals'
import { setRestore } from '../store/restore-deletion'
import { useGui } from '../store/store'
import { addSound, damagedSound } from './add-sound'
import { LazySoundLibrary } from './LazySoundLibrary'
import { RecordModal } from './RecordModal'
import { SoundEditor } from './SoundEditor'
import soundPicture from './sound.svg'
import { useAddButtons } from './use-add-buttons'
import { useListPlayback } from './use-list-playback'

/** The edited target's sounds. */
export function SoundTab() {
  const { vm, store, layers } = useSession()
  const { soundEditor, soundRecorder, soundLibrary } = useGui(gui => gui.modals)
  // Every change of the sounds comes with a new list of targets.
  useGui(gui => gui.targets)
  const [selected, select] = useSoundSelection()
  const { playingSoundId, playingSound, stopPlayingSound } = useListPlayback()
  const buttons = useAddButtons(handleNewSound)
  const { editingTarget: target } = vm
  // Over the libraries another sound is heard, and another target's tiles know nothing of this one.
  useEffect(stopPlayingSound, [soundLibrary, target])
  if (!target) return null
  const sounds = target.getSounds()
  const sound = sounds[selected]
  const buffer = soundEditor ? vm.getSoundBuffer(selected) : null

  async function handleNewSound(added: SoundRecord) {
    // A file takes time to read: another sprite may be selected by now.
    await addSound(vm, added, target!)
    stopPlayingSound()
    // The open editor shows the selected sound.
    if (store.getState().scratchGui.modals.soundEditor) return
    const index = vm.editingTarget?.getSounds().indexOf(added) ?? -1
    if (index >= 0) select(index)
  }
  function handleDeleteSound(index: number) {
    stopPlayingSound()
    const restoreFun = vm.deleteSound(index)
    if (!restoreFun) return
    if (index >= selected) select(Math.max(0, index - 1))
    store.dispatch(setRestore({ restoreFun, deletedItem: 'Sound' }))
  }
  async function handleDuplicateSound(index: number) {
    await vm.duplicateSound(index)
    if (vm.editingTarget === target) select(index + 1)
  }
  function handleDrop({ dragType, index, newIndex }: Drop) {
    if (dragType !== 'SOUND') return
    const data = { targetId: target!.id, index, newIndex }
    vm.reorderSound(data.targetId, index, newIndex)
    captureEvent(vm, null, { eventType: 'reorderSound', data })
    if (sound) select(sounds.indexOf(sound))
  }
  function handleOpenEditor(index: number) {
    stopPlayingSound()
    if (!vm.getSoundBuffer(index)) return layers.customAlert(damagedSound)
    store.dispatch(openSoundEditor())
  }

  return (
    <AssetPanel
      buttons={buttons}
      items={sounds.map(({ name, soundId, sampleCount = 0, rate = 0 }, index) => ({
        name,
        url: soundPicture,
        details: (soundId && rate ? sampleCount / rate : 0).toFixed(2),
        dragPayload: sounds[index]!,
      }))}
      dragType="SOUND"
      selectedItemIndex={selected}
      onItemClick={select}
      onDeleteClick={handleDeleteSound}
      onDuplicateClick={index => void handleDuplicateSound(index)}
      onShowEditor={handleOpenEditor}
      onDrop={handleDrop}
      playingSoundId={playingSoundId}
      playSound={playingSound}
      stopPlaySound={stopPlayingSound}
    >
      {sound && buffer && (
        <SoundEditor
          // Every sound has an editor of its own, with its own steps to go back.
          key={sound.soundId}
          sound={sound}
          buffer={buffer}
          onClose={() => store.dispatch(closeSoundEditor())}
        />
      )}
      {soundRecorder && (
        <RecordModal onNewSound={handleNewSound} onClose={() => store.dispatch(closeSoundRecorder())} />
      )}
      {soundLibrary && (
        <LazySoundLibrary
          icon={soundPicture}
          onNewSound={handleNewSound}
          onRequestClose={() => store.dispatch(closeSoundLibrary())}
        />
      )}
    </AssetPanel>
  )
}

/** The selected place among the edited target's sounds: the first of another target, and never beyond the last. */
function useSoundSelection(): [selected: number, select: (index: number) => void] {
  const { vm } = useSession()
  const [selected, select] = useState(0)
  const { editingTarget: target } = vm
  const last = Math.max(0, (target?.getSounds().length ?? 0) - 1)
  // First, since a mirrored IDE asks for a place right after it has turned to another target.
  useLayoutEffect(() => select(0), [target])
  useLayoutEffect(() => {
    if (selected > last) select(last)
  }, [selected, last])
  useMirroredSelection('soundIndex', selected, select)
  return [selected, select]
}
