import { useLayoutEffect, useRef, useState } from 'react'
import type { CostumeRecord } from '#ide/vm/costume'
import { chooseCostume } from '#ide/vm/edit-costumes'
import { AssetPanel } from '../asset-list/AssetPanel'
import { useMirroredSelection } from '../asset-list/use-mirrored-selection'
import { costumeUpload, type FileContent } from '../assets/import-file'
import type { Drop } from '../drag/drop'
import { LazyMaterialLibrary } from '../materials/LazyMaterialLibrary'
import { captureEvent } from '../mirror/capture'
import { LazyPaintEditor } from '../paint/LazyPaintEditor'
import { useSession } from '../session/use-session'
import {
  closeBackdropLibrary,
  closeCameraCapture,
  closeCostumeLibrary,
  closePaint,
  openPaint,
} from '../store/modals'
import { setRestore } from '../store/restore-deletion'
import { useGui } from '../store/store'
import { highlightTarget } from '../store/targets'
import { CameraModal } from './CameraModal'
import { useAddButtons } from './use-add-buttons'

/** The edited sprite's costumes, or the stage's backdrops. */
export function CostumeTab() {
  const { vm, store } = useSession()
  const { cameraCapture, showPaint, costumeLibrary, backdropLibrary } = useGui(gui => gui.modals)
  // Every change of the costumes comes with a new list of targets.
  useGui(gui => gui.targets)
  const [selected, select] = useCostumeSelection()
  const buttons = useAddButtons(addCostume, addPicture)
  const { editingTarget: target } = vm
  if (!target) return null
  const costumes = target.getCostumes()

  function addCostume(costume: CostumeRecord & { md5: string }) {
    // The picture took time to read: another sprite may be selected by now.
    return vm.addCostume(costume.md5, costume, target!)
  }
  function addPicture(data: FileContent, mimeType: string, name: string) {
    return costumeUpload(data, mimeType, name, vm.runtime.storage!, addCostume, target!.isStage)
  }
  function handleSelectCostume(index: number) {
    // What a program has put on, or came just now, is worn in a watching IDE, too, without being selected here.
    if (index === selected && index !== target!.currentCostume)
      captureEvent(vm, null, {
        eventType: 'updateCostumeIndex',
        data: { targetId: target!.id, costumeIndex: index },
      })
    chooseCostume(target!, index)
    select(index)
    store.dispatch(highlightTarget(target!.isStage ? null : target!.id))
  }
  function handleDeleteCostume(index: number) {
    const restoreFun = vm.deleteCostume(index)
    // Otherwise nothing was deleted, and what went before can still be restored.
    if (restoreFun) store.dispatch(setRestore({ restoreFun, deletedItem: 'Costume' }))
  }
  function handleDrop({ dragType, index, newIndex }: Drop) {
    if (dragType !== 'COSTUME') return
    const selectedCostume = costumes[selected]
    const data = { targetId: target!.id, index, newIndex }
    vm.reorderCostume(data.targetId, index, newIndex)
    captureEvent(vm, null, { eventType: 'reorderCostume', data })
    if (selectedCostume) select(costumes.indexOf(selectedCostume))
  }

  return (
    <AssetPanel
      buttons={buttons}
      items={costumes.map(costume => ({
        name: costume.name,
        assetId: costume.assetId,
        dragPayload: costume,
      }))}
      dragType="COSTUME"
      selectedItemIndex={selected}
      onItemClick={handleSelectCostume}
      onDeleteClick={costumes.length > 1 ? handleDeleteCostume : undefined}
      onDuplicateClick={index => void vm.duplicateCostume(index)}
      onShowEditor={() => store.dispatch(openPaint())}
      onDrop={handleDrop}
    >
      {showPaint && (
        <LazyPaintEditor selectedCostumeIndex={selected} onCancel={() => store.dispatch(closePaint())} />
      )}
      {costumeLibrary && (
        <LazyMaterialLibrary
          libraryType="CHARACTER"
          onRequestClose={() => store.dispatch(closeCostumeLibrary())}
        />
      )}
      {backdropLibrary && (
        <LazyMaterialLibrary
          libraryType="BACKGROUND"
          onRequestClose={() => store.dispatch(closeBackdropLibrary())}
        />
      )}
      {cameraCapture && (
        <CameraModal
          isBackdrop={target.isStage}
          onNewCostume={addPicture}
          onClose={() => store.dispatch(closeCameraCapture())}
        />
      )}
    </AssetPanel>
  )
}

/**
 * The selected place among the edited target's costumes. It turns to the costume that the target wears whenever there
 * is another list, or one more or less in it: what adds or deletes need not select.
 */
function useCostumeSelection(): [selected: number, select: (index: number) => void] {
  const target = useGui(({ targets }) => targets.sprites[targets.editingTarget ?? ''] ?? targets.stage)
  const [selected, select] = useState(target.currentCostume ?? 0)
  useMirroredSelection('costumeIndex', selected, select)

  const followed = useRef(target)
  useLayoutEffect(() => {
    const { costumes, costumeCount } = followed.current
    followed.current = target
    if (target.costumes && (target.costumes !== costumes || target.costumeCount !== costumeCount))
      select(target.currentCostume)
  }, [target])

  return [selected, select]
}
