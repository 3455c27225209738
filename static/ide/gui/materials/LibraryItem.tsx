/*
 * Draws one material as a tile button with a picture and a title, plus a delete button where the
 * owner passes onDelete. The tile keeps no choice of its own: it reports clicks and learns through
 * isChosen whether it is marked. Its picture comes from the project storage if it is there, else
 * from the asset host.
 */
import { type RefObject, useRef } from 'react'
import { storedPicture } from '../assets/stored-picture'
import { Icon } from '../kit/Icon'
import { useIsNear } from '../kit/use-is-near'
import { useSession } from '../session/use-session'
import type { Material } from '../store/library'
import styles from './LibraryItem.module.css'

interface LibraryItemProps {
  material: Material
  icon?: string
  isChosen: boolean
  /** The scrolling grid around it. */
  grid: RefObject<HTMLElement | null>
  onChoose(material: Material): void
  /**
   * Leaving it out removes the delete button. That button stands beside the tile and not inside
   * it, so a press on it does not choose the material too.
   */
  onDelete?(material: Material): void
}

/**
 * Asks the asset host for a JPEG that fits into 118 by 118 pixels, instead of the full picture.
 */
const thumbnailSize = '?x-oss-process=image/resize,m_lfit,h_118,w_118/format,jpg'

export function LibraryItem({ material, icon, isChosen, grid, onChoose, onDelete }: LibraryItemProps) {
  const { vm, endpoints } = useSession()
  const tile = useRef<HTMLButtonElement>(null)
  // The img element exists only while this is true, so a long list does not request all its
  // pictures at once.
  const isNear = useIsNear(tile, grid)
  const { title, cover_url: cover } = material

  function pictureAddress(): string | undefined {
    if (!cover) return icon
    // Those of the themes come with the page; the service need not have them.
    const stored = storedPicture(vm.runtime.storage ?? undefined, cover.split('.')[0])
    if (stored) return stored
    const address = `${endpoints.assetsBase}/${cover}`
    // An SVG is requested as it is, anything else as a thumbnail: "a.svg" ends there, while
    // "a.png" gets the resize query after it.
    return address.endsWith('svg') ? address : address + thumbnailSize
  }

  return (
    <div className={styles.item}>
      <button
        ref={tile}
        type="button"
        className={styles.tile}
        aria-pressed={isChosen}
        title={title}
        onClick={() => onChoose(material)}
      >
        <span className={styles.picture}>
          {isNear && <img src={pictureAddress()} alt="" draggable={false} />}
        </span>
        <span className={styles.title}>{title}</span>
      </button>
      {material.type === 'SPRITE' && (material.json?.costumes.length ?? 0) > 1 && (
        <span className={styles.several} title="有多个造型">
          <Icon name="layers" size={18} />
        </span>
      )}
      {onDelete && (
        <button type="button" className={styles.delete} aria-label="删除" onClick={() => onDelete(material)}>
          <Icon name="trash" size={18} />
        </button>
      )}
    </div>
  )
}
