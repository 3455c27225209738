/*
 * Shows the tiles of one list in a scrolling box and asks for more as its end comes near. The
 * flags of the list are drawn independently of its materials: tiles already loaded stay while the
 * next page is fetched or has failed.
 */
import { useRef } from 'react'
import { isIpad } from '../kit/device'
import { libraryTypes, type Material, type MaterialList } from '../store/library'
import { LibraryItem } from './LibraryItem'
import styles from './MaterialGrid.module.css'
import nothingFound from './pictures/nothing-found.svg'
import nothingHere from './pictures/nothing-here.svg'

interface MaterialGridProps {
  /** The category's type. */
  type?: string
  list: MaterialList
  icon?: string
  chosen?: Material
  onChoose(material: Material): void
  onDelete?(material: Material): void
  onScroll(): void
  onRetry(): void
}

/**
 * Pixels left below the visible part. With a height of 1000, 400 of them visible and 520 scrolled
 * past, 80 are left and more is requested; at exactly 100 nothing happens yet.
 */
const nearEnd = 100

/** The materials of the list on screen, and how far it has come. */
export function MaterialGrid({
  type,
  list,
  icon,
  chosen,
  onChoose,
  onDelete,
  onScroll,
  onRetry,
}: MaterialGridProps) {
  const grid = useRef<HTMLDivElement>(null)
  const { data = [], fetching, finished, failed } = list
  // The texts below count only visible materials. A finished list says that it ends from 9 on,
  // says nothing for 1 to 8, and shows the empty view for 0, even if it holds hidden ones.
  const materials = data.filter(({ hide }) => !hide)
  const scroll = () => {
    const { scrollHeight, clientHeight, scrollTop } = grid.current!
    // True for every scroll event near the end, so the receiver must cope with repeated calls.
    if (scrollHeight - clientHeight - scrollTop < nearEnd) onScroll()
  }
  return (
    <div ref={grid} className={styles.scroller} onScroll={scroll}>
      <div className={styles.grid}>
        {materials.map((material, index) => (
          <LibraryItem
            key={material.id ?? index}
            material={material}
            icon={icon}
            isChosen={material === chosen}
            grid={grid}
            onChoose={onChoose}
            onDelete={onDelete}
          />
        ))}
      </div>
      {fetching && <p>加载中...</p>}
      {failed && (
        <button type="button" className={styles.retry} onClick={onRetry}>
          加载失败，点击重试
        </button>
      )}
      {finished && materials.length > 8 && <p>哎呀，到底了！</p>}
      {finished && !materials.length && <LibraryEmptyView type={type} />}
    </div>
  )
}

function LibraryEmptyView({ type }: { type?: string }) {
  // Types without an entry get the general text below. The upload hint differs on an iPad, where
  // there is no upload button to point to.
  const texts: Record<string, string> = {
    [libraryTypes.search]: '没有找到您要的东西，换个关键字再试一下吧～',
    [libraryTypes.upload]: isIpad
      ? '没有您的专属素材哦，先看看别的分类吧～'
      : '没有您的专属素材哦，点击左上角上传素材吧～',
  }
  return (
    <div className={styles.empty}>
      <img src={type === libraryTypes.search ? nothingFound : nothingHere} alt="" draggable={false} />
      <p>{texts[type ?? ''] ?? '此分类暂无素材，敬请期待喔～'}</p>
    </div>
  )
}
