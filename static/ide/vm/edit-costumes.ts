import { callAutoSaveHook } from './auto-save-hook'
import { type CostumeRecord, loadCostume } from './costume'
import type { DrawableTarget } from './drawable-target'
import { serializeCostume, serializeEmptyCostume } from './file/writer'
import { encodePicture } from './picture'
import { reportOn } from './report-on'
import { costumeAtRest, keepFields } from './run-start-state'
import { emitTargetsUpdate } from './tell-screens'
import type { VirtualMachine } from './virtual-machine'

/** The sprite pane shows a deleted costume's successor once it is drawn. */
const highlightDelay = 30

const fileNameOf = ({ md5, assetId, dataFormat }: CostumeRecord) => md5 ?? `${assetId}.${dataFormat}`

/** A copy of a costume as it was last painted: that picture may still be on its way into the store. */
async function copyOf({ pendingPictures }: VirtualMachine, costume: CostumeRecord): Promise<CostumeRecord> {
  await Promise.allSettled(pendingPictures)
  return { ...costume }
}

/** Loads a picture for a target. Nothing comes of it when the target has gone meanwhile. */
async function loadFor(
  { runtime }: VirtualMachine,
  target: DrawableTarget | null | undefined,
  fileName: string,
  costume: CostumeRecord,
): Promise<DrawableTarget | undefined> {
  if (!target) return undefined
  // Should the picture not come now, the next one who opens the project asks for it by its name.
  costume.md5 ??= fileName
  await loadCostume(fileName, costume, runtime)
  return runtime.targets.includes(target) ? target : undefined
}

/**
 * The target wears a costume that the student has chosen, also after the next stop. A running program makes no
 * difference: in a mirrored IDE it may begin and end at other times.
 */
export function chooseCostume(target: DrawableTarget, index: number): void {
  target.setCostume(index)
  if (target.state) keepFields(target, target.state, ['currentCostume'])
}

function wear(target: DrawableTarget, costume: CostumeRecord, index = target.getCostumes().length): void {
  target.addCostume(costume, index)
  chooseCostume(target, index)
}

/**
 * Tells of a costume that the target gets behind its others. What lies in this page alone goes to a mirrored IDE as a
 * blank one first, and then as a picture.
 * @param worn the place of the costume that the target wears then, if not the new one
 */
function reportCostume(
  vm: VirtualMachine,
  target: DrawableTarget,
  costume: CostumeRecord,
  worn?: number,
): void {
  const { assetId, dataFormat, rotationCenterX, rotationCenterY } = costume
  const isOnlyHere = assetId !== undefined && vm.runtime.storage?.isOnlyHere(assetId)
  const isVector = dataFormat === 'svg'
  const index = target.getCostumes().length
  reportOn(vm, target, () => {
    const isKnown = assetId && !isOnlyHere
    vm.reportChange('addCostume', isKnown ? serializeCostume(costume) : serializeEmptyCostume(costume))
    if (isOnlyHere)
      // Long, and seldom wanted: made when it leaves.
      vm.reportChange('updateImage', () => {
        const image = getCostume(vm, assetId, true)
        return image ? { isVector, index, image, rotationCenterX, rotationCenterY } : undefined
      })
    if (worn !== undefined) vm.reportChange('updateCostumeIndex', { targetId: target.id, costumeIndex: worn })
  })
}

export async function addCostume(
  vm: VirtualMachine,
  fileName: string,
  costume: CostumeRecord,
  meant = vm.editingTarget,
): Promise<void> {
  const target = await loadFor(vm, meant, fileName, costume)
  if (!target) return
  reportCostume(vm, target, costume)
  wear(target, costume)
  highlight(vm)
  callAutoSaveHook(vm)
}

function highlight(vm: VirtualMachine): void {
  vm.emit('UPDATE_EDITING_SPRITE', vm.editingTarget?.id ?? null)
}

/** Offers a picture as a new layer of the current costume. */
export async function updateCostume(
  vm: VirtualMachine,
  fileName: string,
  costume: CostumeRecord,
): Promise<void> {
  const current = vm.editingTarget?.getCurrentCostume()
  const target = await loadFor(vm, vm.editingTarget, fileName, costume)
  if (!target || !current) return
  current.newCostumeData = costume
  emitTargetsUpdate(vm)
  highlight(vm)
  callAutoSaveHook(vm)
}

export async function addBackdrop(
  vm: VirtualMachine,
  fileName: string,
  costume: CostumeRecord,
): Promise<void> {
  const stage = await loadFor(vm, vm.runtime.getTargetForStage(), fileName, costume)
  if (!stage) return
  reportCostume(vm, stage, costume)
  wear(stage, costume)
  callAutoSaveHook(vm)
}

export async function duplicateCostume(vm: VirtualMachine, index: number): Promise<void> {
  const { editingTarget } = vm
  const costume = editingTarget?.getCostumes()[index]
  if (!costume) return
  // Loaded again, so that the copy has a skin of its own.
  const copy = await copyOf(vm, costume)
  const target = await loadFor(vm, editingTarget, fileNameOf(copy), copy)
  if (!target) return
  // Others may have come, or been deleted or moved meanwhile, or the costume itself.
  const costumeIndex = target.getCostumes().indexOf(costume)
  if (costumeIndex < 0) reportCostume(vm, target, copy)
  else reportOn(vm, target, () => vm.reportChange('duplicateCostume', { targetId: target.id, costumeIndex }))
  wear(target, copy, costumeIndex < 0 ? undefined : costumeIndex + 1)
  emitTargetsUpdate(vm)
  highlight(vm)
  callAutoSaveHook(vm)
}

export function renameCostume(vm: VirtualMachine, index: number, name: string): void {
  vm.reportChange('renameCostume', { costumeIndex: index, costumeName: name })
  vm.editingTarget?.renameCostume(index, name)
  emitTargetsUpdate(vm)
  callAutoSaveHook(vm)
}

/** Answers the operation that brings the costume back, or nothing when it could not be deleted. */
export function deleteCostume(vm: VirtualMachine, index: number): (() => void) | undefined {
  const { editingTarget: target } = vm
  vm.reportChange('deleteCostume', { targetId: target?.id, costumeIndex: index })
  const deleted = target?.deleteCostume(index)
  callAutoSaveHook(vm)
  setTimeout(() => highlight(vm), highlightDelay)
  if (!target || !deleted) return undefined
  return () => {
    reportCostume(vm, target, deleted, costumeAtRest(target))
    target.addCostume(deleted)
    emitTargetsUpdate(vm)
  }
}

export function reorderCostume(
  vm: VirtualMachine,
  targetId: string,
  index: number,
  newIndex: number,
): boolean {
  const target = vm.runtime.getTargetById(targetId)
  return target?.reorderCostume(index, newIndex) ?? false
}

export async function shareCostumeToTarget(
  vm: VirtualMachine,
  index: number,
  targetId: string,
): Promise<void> {
  const costume = vm.editingTarget?.getCostumes()[index]
  if (!costume) return
  const copy = await copyOf(vm, costume)
  const target = await loadFor(vm, vm.runtime.getTargetById(targetId), fileNameOf(copy), copy)
  if (!target) return
  reportCostume(vm, target, copy)
  wear(target, copy)
}

/** A costume's picture: the text of a vector, the data address of a bitmap. */
export function getCostume(vm: VirtualMachine, key: number | string, isAssetId = false): string | null {
  const assetId = isAssetId ? key : vm.editingTarget?.getCostumes()[Number(key)]?.assetId
  const asset = assetId ? vm.runtime.storage?.get(assetId) : undefined
  if (!asset || asset.isOversized) return null
  if (asset.dataFormat === 'svg') return asset.decodeText()
  if (['png', 'jpg', 'jpeg'].includes(asset.dataFormat)) return asset.encodeDataURI()
  console.warn(`Unhandled format: ${asset.dataFormat}`)
  return null
}

/** The edit that a costume shows, so that a slower, older one does not replace it. */
const latestEdits = new WeakMap<CostumeRecord, object>()

export function updateSvg(
  vm: VirtualMachine,
  index: number,
  svg: string,
  centerX: number,
  centerY: number,
  target = vm.editingTarget,
): void {
  const { runtime } = vm
  const costume = target?.getCostumes()[index]
  if (!costume) return
  latestEdits.set(costume, {})
  costume.rotationCenterX = centerX
  costume.rotationCenterY = centerY
  const { renderer } = runtime
  if (renderer) {
    if (typeof costume.skinId === 'number')
      waitFor(vm, renderer.updateSVGSkin(costume.skinId, svg, [centerX, centerY]))
    else {
      costume.skinId = renderer.createSVGSkin(svg, [centerX, centerY])
      showSkin(target, costume)
    }
    costume.size = renderer.getSkinSize(costume.skinId)
    if (target.isStage) renderer.updateBackground()
  }
  store(vm, costume, 'svg', new TextEncoder().encode(svg), 1)
  emitTargetsUpdate(vm)
  highlight(vm)
  runtime.refreshMonitors()
}

/** Of a costume that had no picture until now. */
function showSkin(target: DrawableTarget, costume: CostumeRecord): void {
  for (const clone of target.sprite.clones)
    if (clone.getCurrentCostume() === costume) clone.updateAllDrawableProperties()
}

function waitFor({ pendingPictures }: VirtualMachine, picture: Promise<void>): void {
  pendingPictures.add(picture)
  picture.catch(console.warn).finally(() => pendingPictures.delete(picture))
}

function store(
  { runtime }: VirtualMachine,
  costume: CostumeRecord,
  dataFormat: 'svg' | 'png',
  bytes: Uint8Array,
  resolution: number,
): void {
  const type = dataFormat === 'svg' ? 'ImageVector' : 'ImageBitmap'
  costume.assetId = runtime.storage?.cache(type, dataFormat, bytes)
  costume.dataFormat = dataFormat
  costume.md5 = `${costume.assetId}.${dataFormat}`
  costume.bitmapResolution = resolution
}

export function updateBitmap(
  vm: VirtualMachine,
  index: number,
  pixels: ImageData,
  centerX: number,
  centerY: number,
  resolution: number,
  target = vm.editingTarget,
): void {
  const { renderer } = vm.runtime
  const costume = target?.getCostumes()[index]
  if (!costume) return
  const canvas = document.createElement('canvas')
  canvas.width = pixels.width
  canvas.height = pixels.height
  canvas.getContext('2d')!.putImageData(pixels, 0, 0)
  costume.rotationCenterX = centerX
  costume.rotationCenterY = centerY
  if (renderer) {
    const center: [number, number] = [centerX / resolution, centerY / resolution]
    if (typeof costume.skinId === 'number')
      renderer.updateBitmapSkin(costume.skinId, canvas, resolution, center)
    else {
      costume.skinId = renderer.createBitmapSkin(canvas, resolution, center)
      showSkin(target, costume)
    }
    if (target.isStage) renderer.updateBackground()
  }
  latestEdits.set(costume, canvas)
  const stored = encodePicture(canvas, 'image/png').then(bytes => {
    if (latestEdits.get(costume) !== canvas) return
    store(vm, costume, 'png', bytes, resolution)
    costume.size = [pixels.width, pixels.height]
    emitTargetsUpdate(vm)
    highlight(vm)
  })
  waitFor(vm, stored)
}
