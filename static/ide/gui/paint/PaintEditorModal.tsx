import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { CostumeImage } from '#ide/paint/costume-on-board'
import { framedSvg } from '#ide/render/svg'
import type { CostumeRecord } from '#ide/vm/costume'
import type { DrawableTarget } from '#ide/vm/drawable-target'
import { reportOn } from '#ide/vm/report-on'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { IdeModal } from '../kit/IdeModal'
import { ModalHeader } from '../kit/ModalHeader'
import { record } from '../log'
import { LazyMaterialLibrary } from '../materials/LazyMaterialLibrary'
import { mirroredPicture } from '../mirror/mirrored-picture'
import { idePage } from '../page'
import { useSession } from '../session/use-session'
import { closeLayerLibrary, openLayerLibrary } from '../store/modals'
import { getStageDimensions } from '../store/stage-dimensions'
import { useGui } from '../store/store'
import { PaintEditor } from './PaintEditor'
import type { Painting } from './painting'
import { dropLastLook, followBoard } from './passing-pictures'

export interface PaintEditorProps {
  /** The costume of the edited target that is painted on. */
  selectedCostumeIndex: number
  /** The editor has closed. */
  onCancel(): void
}

interface Painted {
  target: DrawableTarget
  costume: CostumeRecord
}

function selectedOf({ editingTarget: target }: VirtualMachine, index: number): Painted | undefined {
  const costumes = target?.getCostumes() ?? []
  const costume = costumes[Math.min(index, costumes.length - 1)]
  return target && costume ? { target, costume } : undefined
}

const isThere = ({ runtime }: VirtualMachine, { target, costume }: Painted): boolean =>
  runtime.targets.includes(target) && target.getCostumes().includes(costume)

/** The costume's picture, an SVG as large as on the stage, and without what it would run or fetch there. */
function pictureOf(vm: VirtualMachine, costume: CostumeRecord) {
  const image = costume.assetId && vm.getCostume(costume.assetId, true)
  if (!image) throw new Error(`The picture of ${costume.name} is missing`)
  const imageFormat = costume.dataFormat!
  return { image: imageFormat === 'svg' ? framedSvg(image) : image, imageFormat }
}

const logPaint = (message: string, sub_event_id: string) =>
  idePage.tracker?.logger({ ...record('open_paint', ['event'], message), sub_event_id })

/** The dialog "画板". The project gets the picture when it closes or the project is read, and only if it was changed. */
export function PaintEditorModal({ selectedCostumeIndex, onCancel }: PaintEditorProps) {
  const { vm, store, layers } = useSession()
  const stageSize = useGui(gui => gui.stageSize.stageSize)
  const layerLibrary = useGui(gui => gui.modals.layerLibrary)
  const [painting, setPainting] = useState<Painting>()
  const [isClosing, setClosing] = useState(false)

  // What is painted on stays, whichever costumes and sprites still come and are selected.
  const painted = useRef<Painted>(undefined)
  if (!painting?.isTouched || !painted.current || !isThere(vm, painted.current))
    painted.current = selectedOf(vm, selectedCostumeIndex)
  const { target, costume } = painted.current ?? {}
  const imageId = target && costume ? `${target.id}${costume.skinId}` : ''

  useEffect(() => {
    logPaint('open paint', 'open_paint_open')
    return () => logPaint('close paint', 'open_paint_close')
  }, [])

  const tell = (message: string) => (error: unknown) => {
    console.warn(error)
    layers.customAlert(message)
  }

  // Before a press can reach the painting's buttons.
  useLayoutEffect(() => {
    if (!painting || !costume) return
    let isWanted = true
    let endFollowing = () => {}
    painting.fit(getStageDimensions(stageSize))
    const open = async () => {
      // What was painted just before may still be on its way into the project.
      await Promise.allSettled(vm.pendingPictures)
      if (!isWanted) return
      endFollowing = followBoard(vm, costume)
      const { rotationCenterX, rotationCenterY } = costume
      const { isStage } = target!
      await painting.open({ ...pictureOf(vm, costume), rotationCenterX, rotationCenterY, isStage })
    }
    open().catch(error => {
      tell('图片打开失败，请重试')(error)
      onCancel()
    })
    return () => {
      isWanted = false
      endFollowing()
    }
  }, [painting, imageId, stageSize])

  /** The worn costume is offered the chosen material first. */
  async function pictureOfMaterial(added: Promise<void>) {
    const worn = vm.editingTarget?.getCurrentCostume()
    const before = worn?.newCostumeData
    await added
    const material = worn?.newCostumeData
    if (!material || material === before) throw new Error('The material did not come')
    return pictureOf(vm, material)
  }

  // Whoever reads the project gets the picture as it is, and the student paints on.
  useEffect(() => {
    if (!painting) return
    return vm.on('PROJECT_WILL_BE_READ', () => {
      try {
        if (painted.current) keep(painting.unwritten(painted.current.target.isStage))
      } catch (error) {
        console.warn(error)
      }
    })
  }, [painting])

  async function handleClose() {
    if (isClosing) return
    setClosing(true)
    try {
      keep(await painting?.finished(target!.isStage))
      onCancel()
    } catch (error) {
      setClosing(false)
      tell('转换失败，请重试')(error)
    }
  }
  function keep(picture: CostumeImage<string | ImageData> | undefined) {
    const { current } = painted
    if (!picture || !current || !isThere(vm, current)) return
    const { target, costume } = current
    const index = target.getCostumes().indexOf(costume)
    const { image, rotationCenterX: x, rotationCenterY: y } = picture
    if (typeof image === 'string') vm.updateSvg(index, image, x, y, target)
    else vm.updateBitmap(index, image, x, y, 1, target)
    void dropLastLook(vm, costume)
    reportOn(vm, target, () => vm.reportChange('updateImage', () => mirroredPicture(index, picture)))
  }
  /** Changes the costume by its place, which counts in the edited sprite. */
  function edit(change: (index: number) => void) {
    const { current } = painted
    if (!current || !isThere(vm, current)) return
    const { target, costume } = current
    if (vm.editingTarget !== target) vm.setEditingTarget(target.id)
    change(target.getCostumes().indexOf(costume))
  }

  if (!imageId) return null
  return (
    <IdeModal contentLabel="画板" onRequestClose={handleClose} onDismiss={onCancel} fixed custom workplace>
      <ModalHeader title="画板" onRequestClose={handleClose} />
      <PaintEditor
        name={costume!.name}
        painting={painting}
        isCovered={layerLibrary}
        isClosing={isClosing}
        onPainting={setPainting}
        // Blocks could not name a costume without one.
        onUpdateName={name => name.trim() && edit(index => vm.renameCostume(index, name))}
        onConvert={format => void painting?.convert(format).catch(tell('转换失败，请重试'))}
        onOpenLibrary={() => store.dispatch(openLayerLibrary())}
        onRequestClose={handleClose}
      />
      {layerLibrary && (
        <LazyMaterialLibrary
          libraryType="LAYER"
          onRequestClose={() => store.dispatch(closeLayerLibrary())}
          onAdding={added => {
            painting!.add(pictureOfMaterial(added)).catch(tell('素材加载失败，请检查网络'))
          }}
        />
      )}
    </IdeModal>
  )
}
