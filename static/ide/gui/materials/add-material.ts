import type { CostumeRecord } from '#ide/vm/costume'
import { uniqueId } from '#ide/vm/unique-id'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { noDialog } from '../kit/IdeModal'
import type { IdeSession } from '../session/session'
import { activateTab, COSTUMES_TAB_INDEX } from '../store/editor-tab'
import type { Material, PictureMaterial, SpriteDescription } from '../store/library'
import { highlightTarget } from '../store/targets'

const missing = '素材加载失败，请检查网络'

/** The costume or backdrop that comes of a material. Of a vector costume it knows the centre, else the size. */
export function costumeOf(material: PictureMaterial): CostumeRecord {
  const { type, title, name, material_url, rawURL, json } = material
  const isVector = type === 'CHARACTER' && material_url?.split('.')[1] === 'svg'
  const [x, y, resolution = 1] = json ?? []
  const centre = (length?: number) => length && (isVector ? length : length / 2)
  return {
    name: name || title,
    rotationCenterX: centre(x),
    rotationCenterY: centre(y),
    bitmapResolution: resolution,
    skinId: null,
    ...(type === 'CHARACTER' && { rawURL }),
  }
}

/**
 * Resolves as soon as nothing more has to be fetched.
 * @param asLayer offers the picture to the costume in the paint editor instead of adding one
 */
export async function addMaterial(session: IdeSession, material: Material, asLayer: boolean): Promise<void> {
  const { vm, store, layers } = session
  if (material.type === 'AUDIO') return
  if (material.type === 'SPRITE')
    return new Promise(done => void addSprite(session, material.json, done).finally(done))

  const fileName = material.material_url!
  const costume = costumeOf(material)
  if (material.type === 'BACKGROUND') {
    vm.setEditingTarget(store.getState().scratchGui.targets.stage.id!)
    store.dispatch(activateTab(COSTUMES_TAB_INDEX))
    await vm.addBackdrop(fileName, costume)
  } else if (asLayer) await vm.updateCostume(fileName, costume)
  else await vm.addCostume(fileName, costume)
  if (lacksPicture(vm, costume)) layers.customAlert(missing)
}

function lacksPicture({ runtime }: VirtualMachine, { assetId }: CostumeRecord): boolean {
  return !assetId || !runtime.storage?.get(assetId)
}

async function addSprite(
  { vm, store, layers }: IdeSession,
  description: SpriteDescription | undefined,
  onLoaded: () => void,
): Promise<void> {
  const spriteJSON = JSON.stringify(description)
  const spriteId = uniqueId()
  try {
    await vm.addSprite(spriteJSON, spriteId, false)
  } catch (error) {
    console.warn('add sprite exception: ', error)
    layers.customAlert(missing)
    return
  }
  onLoaded()
  // Another project may have been opened meanwhile.
  const find = () => vm.runtime.getTargetById(spriteId)
  if (!find()) return
  vm.reportChange('addSprite', { spriteId, spriteJSON })
  // A mirrored IDE edits the newcomer at once.
  vm.reportChange('updateSpriteInfo', { spriteId: vm.editingTarget?.id })
  // What the student records or paints meanwhile is for the sprite that is selected now.
  await noDialog()
  const sprite = find()
  if (!sprite) return
  vm.setEditingTarget(spriteId)
  store.dispatch(highlightTarget(spriteId))
  if (sprite.getCostumes().some(costume => lacksPicture(vm, costume))) layers.customAlert(missing)
}
