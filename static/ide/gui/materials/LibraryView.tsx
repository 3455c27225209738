/*
 * Lays out a material library: a header with search and upload, the side bar, and either the
 * introduction of a theme or a grid of materials. Lists and requests belong to the owner, which
 * passes the data in and is told of clicks, searches and scrolling. Kept here are only the marked
 * material, the one waiting for a delete confirmation, and which side of a theme is on screen. The
 * confirm button works only while the marked material is in the list on screen.
 */
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { useIntl } from 'react-intl'
import { bytesOf } from '#common/data-address'
import { composes } from '#common/ui/typing'
import { handleFileUpload } from '../assets/import-file'
import { Button } from '../kit/Button'
import { ConfirmDialog } from '../kit/ConfirmDialog'
import { isIpad } from '../kit/device'
import { Header, Button as HeaderButton, Left, Right, Title } from '../kit/HeaderBar'
import { HistoryModal } from '../kit/HistoryModal'
import { Icon } from '../kit/Icon'
import { SearchFilter } from '../kit/SearchFilter'
import { activeList, type Category, libraryTypes, type Material, type Tag } from '../store/library'
import { LibrarySideBar } from './LibrarySideBar'
import styles from './LibraryView.module.css'
import { MaterialGrid } from './MaterialGrid'
import { ThemeIntroduction } from './ThemeIntroduction'

export interface LibraryViewProps {
  id: string
  /** Read out by screen readers. */
  title: string
  uploadTitle?: string
  data: Category[]
  hideUploadBtn?: boolean
  /** Shown for materials without a picture. */
  icon?: string
  /** The categories did not come. */
  menuFailed: boolean
  /**
   * Called by the grid's retry button while no list is active. Once there is one, that button
   * calls onScroll to fetch the page again.
   */
  onRetryMenu(): void
  onItemSelected(material: Material): void
  /**
   * Carries no material, so the owner has to remember the last one from onItemSelected.
   */
  onDone(): void
  onCateSelect(category: Category): void
  onTagSelect(category: Category, tag: Tag): void
  /** The list on screen is near its end, or its last page did not come. */
  onScroll(): void
  onSearch(text: string): void
  /** The search is empty again. */
  onSearchEnd(): void
  onRequestClose(): void
  /** Fails for what is no picture. */
  uploadMaterials?(file: File): Promise<void>
  /**
   * Called only after the student has confirmed. Deleting is offered in the upload category and
   * nowhere else.
   */
  onDeleteItem?(material: Material): void
  /** Without it no theme can be opened. */
  onLoadProject?(themeId: string | number): void
  /**
   * Without it the header has no paint button. The library asks to be closed before this is
   * called.
   */
  onAddPaint?(): void
}

/** The screen of every library: categories at the side, what they hold, and a search. */
export function LibraryView(props: LibraryViewProps) {
  const { data, onRequestClose, onItemSelected, onScroll } = props
  // Compared by object identity, both for the mark in the grid and for the confirm button. A list
  // rebuilt from new objects therefore loses the choice, even if the ids are the same.
  const [chosen, setChosen] = useState<Material>()
  // Set while the confirmation is open; undefined closes it.
  const [deleting, setDeleting] = useState<Material>()
  // Not reset when another theme is selected: a student who looks at the materials of one theme
  // sees the materials of the next one first, too.
  const [showsMaterials, setShowsMaterials] = useState(false)
  const shown = activeList(data)
  const theme = shown?.category.type === libraryTypes.theme ? shown.tag : undefined
  // Hidden categories do not count, so a list that holds nothing but hidden ones still shows as
  // loading.
  const menuCame = data.some(({ hide }) => !hide)
  // Set only for a theme whose introduction is on screen. It decides both the content and the
  // footer: with it the button imports the whole theme, without it the button confirms the chosen
  // material.
  const introduced = showsMaterials ? undefined : theme
  // What another list holds is out of sight.
  const chosenIsShown = !!chosen && shown?.list.data?.includes(chosen)

  return (
    <HistoryModal
      id={props.id}
      contentLabel={props.title}
      onRequestClose={onRequestClose}
      fixed
      custom
      workplace
    >
      <div className={styles.library}>
        <LibraryHeader {...props} />
        <div className={styles.body}>
          <LibrarySideBar {...props} />
          <main className={styles.content}>
            {theme && (
              <div className={styles.switches} role="tablist">
                <Switch on={!showsMaterials} onClick={() => setShowsMaterials(false)}>
                  主题介绍
                </Switch>
                <Switch on={showsMaterials} onClick={() => setShowsMaterials(true)}>
                  相关素材
                </Switch>
              </div>
            )}
            {introduced ? (
              <ThemeIntroduction theme={introduced} />
            ) : (
              <MaterialGrid
                // Each list starts at its top.
                key={shown && `${shown.category.type} ${shown.tag?.title}`}
                type={shown?.category.type}
                list={shown?.list ?? { fetching: !menuCame && !props.menuFailed, failed: props.menuFailed }}
                icon={props.icon}
                chosen={chosen}
                onChoose={material => {
                  // Kept twice: here for the mark and the confirm button, and by the owner for the
                  // moment when onDone comes.
                  setChosen(material)
                  onItemSelected(material)
                }}
                onDelete={shown?.category.type === libraryTypes.upload ? setDeleting : undefined}
                onScroll={onScroll}
                onRetry={shown ? onScroll : props.onRetryMenu}
              />
            )}
          </main>
        </div>
        <footer className={styles.actions}>
          {introduced ? (
            <Button disabled={!props.onLoadProject} onClick={() => props.onLoadProject!(introduced.id)}>
              导入全部素材
            </Button>
          ) : (
            <Button disabled={!chosenIsShown} onClick={props.onDone}>
              确定
            </Button>
          )}
          <Button quiet onClick={onRequestClose}>
            返回
          </Button>
        </footer>
      </div>
      {deleting && (
        <ConfirmDialog
          title="提示"
          message="确认删除该素材吗？"
          confirmText="删除"
          danger
          onConfirm={() => {
            // Closes the dialog first. The lines below still see the material, because the
            // constant of this render does not change with the state.
            setDeleting(undefined)
            // The owner is not told that the choice is gone and may still hold the material. The
            // confirm button, disabled from now on, keeps it from being added.
            if (deleting === chosen) setChosen(undefined)
            props.onDeleteItem?.(deleting)
          }}
          onCancel={() => setDeleting(undefined)}
          onClose={() => setDeleting(undefined)}
        />
      )}
    </HistoryModal>
  )
}

function Switch({ on, onClick, children }: { on: boolean; onClick(): void; children: ReactNode }) {
  return (
    <button type="button" role="tab" aria-selected={on} onClick={onClick}>
      {children}
    </button>
  )
}

/**
 * The search text lives here and leaves only through onSearch, on Enter or a click on the button.
 * Typing alone starts no search.
 */
function LibraryHeader(props: LibraryViewProps) {
  const { hideUploadBtn, onAddPaint, onSearch, onSearchEnd, onRequestClose } = props
  const { formatMessage } = useIntl()
  const [filterQuery, setFilterQuery] = useState('')
  const search = () => onSearch(filterQuery)
  // Typing and the clear button both pass through here, so emptying the box ends the search either
  // way, without Enter.
  const change = (text: string) => {
    setFilterQuery(text)
    if (!text) onSearchEnd()
  }
  const pressKey = ({ key, nativeEvent }: KeyboardEvent) => {
    // Enter also ends a word of the Chinese input method.
    if (key === 'Enter' && !composes(nativeEvent)) search()
  }
  return (
    <Header className={styles.header}>
      <Left large>
        <Title>素材库</Title>
        {!hideUploadBtn && <UploadButton {...props} />}
        {onAddPaint && (
          <button
            type="button"
            className={styles.tool}
            onClick={() => {
              onRequestClose()
              onAddPaint()
            }}
          >
            <Icon name="brush" size={18} />
            绘制角色
          </button>
        )}
      </Left>
      <div className={styles.search}>
        <SearchFilter
          className={styles.searchBox}
          filterQuery={filterQuery}
          placeholderText={formatMessage({ id: 'gui.library.filterPlaceholder', defaultMessage: 'Search' })}
          onChange={change}
          onClear={() => change('')}
          onKeyDown={pressKey}
        />
        <HeaderButton className={styles.searchButton} onClick={search}>
          搜索
        </HeaderButton>
      </div>
      <Right>
        <button type="button" className={styles.close} aria-label="关闭" onClick={onRequestClose}>
          <Icon name="close" size={22} />
        </button>
      </Right>
    </Header>
  )
}

/**
 * Key in localStorage. With another key the guide would appear once more to everybody who has
 * already seen it.
 */
const guideItem = 'library_guide'

/** Keeps a picture among the student's own. At the first time ever a guide points to it. */
function UploadButton({ uploadTitle, uploadMaterials }: LibraryViewProps) {
  const [showGuide, setShowGuide] = useState(false)
  const [uploading, setUploading] = useState(false)
  const chooser = useRef<HTMLInputElement>(null)
  // The mark is stored as soon as the guide is due, not when it is closed, so reopening the
  // library does not bring it back even if it was never clicked away.
  useEffect(() => {
    if (localStorage.getItem(guideItem)) return
    localStorage.setItem(guideItem, 'true')
    setShowGuide(true)
  }, [])
  // On an iPad neither button nor guide is drawn, and the empty upload category words its hint
  // accordingly.
  if (isIpad) return null

  async function handleSpriteUpload(input: HTMLInputElement) {
    // Read before the input is handed over, so the name stays that of the file chosen now,
    // whatever happens to the input while the file is being read.
    const name = input.files?.[0]?.name
    await handleFileUpload(input, async (content, type) => {
      setUploading(true)
      // Content may arrive as a data address in a string or as raw bytes; the File below needs
      // bytes.
      const bytes = typeof content === 'string' ? bytesOf(content) : content
      // The button is enabled again after success and failure alike. A failure still passes on to
      // handleFileUpload, because finally does not swallow it.
      await uploadMaterials!(new File([bytes], name!, { type })).finally(() => setUploading(false))
    })
  }

  return (
    <>
      {showGuide && <div className={styles.guideLayer} onClick={() => setShowGuide(false)} />}
      <span className={showGuide ? styles.guided : styles.upload}>
        <button
          type="button"
          className={styles.tool}
          disabled={uploading}
          onClick={() => {
            setShowGuide(false)
            // The file input is hidden, so this click is what opens the file chooser.
            chooser.current!.click()
          }}
        >
          <Icon name="upload" size={18} />
          {uploading ? '上传中...' : uploadTitle}
        </button>
        {showGuide && <span className={styles.guide}>点这里，把自己的图片放进素材库吧！</span>}
      </span>
      <input
        ref={chooser}
        type="file"
        hidden
        accept="image/jpeg,image/png"
        onChange={({ currentTarget }) => void handleSpriteUpload(currentTarget)}
      />
    </>
  )
}
