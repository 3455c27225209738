/*
 * Connects the library screen to the session: a plan for each library type says which categories,
 * searches and uploads it has, useLibrary supplies the lists, and this component acts on what is
 * chosen. A confirmed material goes to addMaterial while the library closes. A theme instead opens
 * as a project of its own, after a question.
 */
import { useState } from 'react'
import { useIntl } from 'react-intl'
import { hostPage } from '../page'
import type { MaterialsMenu } from '../server/ide-api'
import { useSession } from '../session/use-session'
import { type Category, libraryTypes, type Material } from '../store/library'
import { useGui } from '../store/store'
import { inItsPlace, openBuiltIn } from '../works/open-project'
import { addMaterial } from './add-material'
import { LibraryView } from './LibraryView'
import { deleteItem, uploadToOSS } from './library-requests'
import { paintSprite } from './paint-sprite'
import { sampleProject, themePacks } from './theme-packs'
import { useCostumeCycle } from './use-costume-cycle'
import { type LibraryPlan, useLibrary } from './use-library'

export interface MaterialLibraryProps {
  /**
   * Selects the plan. LAYER shows the same library as CHARACTER, but its picture is offered to the
   * costume being painted instead of becoming a new one.
   */
  libraryType: 'SPRITE' | 'CHARACTER' | 'BACKGROUND' | 'LAYER'
  onRequestClose(): void
  /** The chosen material is on its way into the project. */
  onAdding?(added: Promise<void>): void
}

const { upload, sprite, costume, backdrop, theme } = libraryTypes

/**
 * The student's own category has no list and therefore no tags. A menu without characters gives an
 * empty list, not an error.
 */
const costumes: LibraryPlan = {
  categories: ({ characters = [] }) => [
    { title: '我的造型', type: upload, iconName: 'icon-person' },
    { title: '造型', type: costume, iconName: 'icon-role', list: characters, isFolded: false },
  ],
  searchTypes: costume,
  uploadType: costume,
}

/**
 * Folded in the sprite library, where backdrops come second, and unfolded in the backdrop library,
 * where they are the only category.
 */
const backdrops = ({ backgrounds = [] }: MaterialsMenu, isFolded: boolean): Category => ({
  title: '背景',
  type: backdrop,
  iconName: 'icon-background',
  list: backgrounds,
  isFolded,
})

/**
 * Built once for the module, so a library type gets the same plan object at each render. A plan
 * without uploadType, as for BACKGROUND, hides the upload button.
 */
const plans: Record<MaterialLibraryProps['libraryType'], LibraryPlan> = {
  SPRITE: {
    categories: menu => [
      { title: '我的素材', type: upload, iconName: 'icon-person' },
      { title: '角色', type: sprite, iconName: 'icon-role', list: menu.sprites ?? [], isFolded: false },
      backdrops(menu, true),
      { title: '趣味主题', type: theme, iconName: 'icon-theme', list: themePacks(), isFolded: true },
    ],
    searchTypes: [sprite, backdrop],
    uploadType: sprite,
  },
  CHARACTER: costumes,
  LAYER: costumes,
  BACKGROUND: { categories: menu => [backdrops(menu, false)], searchTypes: backdrop },
}

/** The button speaks of importing: the student must know that the open work goes. */
const themeQuestion = () =>
  `这会打开主题作品，${hostPage.tavoIdeReplaces ? '' : '当前作品没有保存的内容会丢失。'}确认打开吗？`

/** The school's pictures and the student's own, with what comes of those that are chosen. */
export function MaterialLibraryDialog({ libraryType, onRequestClose, onAdding }: MaterialLibraryProps) {
  const session = useSession()
  const { store, layers, stopAll } = session
  const { formatMessage } = useIntl()
  const isHomework = useGui(gui => gui.mode.isHomeworkMode)
  const plan = plans[libraryType]
  const library = useLibrary(plan)
  // A copy beside the one in the view, needed because onDone names no material.
  const [chosen, setChosen] = useState<Material>()
  const showCostumes = useCostumeCycle()
  const isSprites = libraryType === 'SPRITE'

  function handleLoadProject(id: string | number) {
    const project = sampleProject(id)
    // A theme without a sample project does nothing, not even ask.
    if (!project) return
    // Happens before the question, so it holds even if the student then declines. The library
    // closes only on agreement.
    stopAll()
    layers.customConfirm(themeQuestion(), undefined, () => {
      onRequestClose()
      // Passed on as a function and not started here, so that inItsPlace decides when the project
      // opens.
      const open = () => openBuiltIn(session, project, '正在载入作品', text => layers.customAlert(text))
      void inItsPlace(session, open)
    })
  }

  return (
    <LibraryView
      id="spriteLibrary"
      title={formatMessage({ id: 'gui.spriteLibrary.title', defaultMessage: '素材库' })}
      uploadTitle={isSprites ? '上传素材' : '上传造型'}
      hideUploadBtn={!plan.uploadType}
      {...library}
      onItemSelected={material => {
        setChosen(material)
        showCostumes(material)
      }}
      onDone={() => {
        if (chosen) {
          // Not awaited: the library closes at once, and whileAdding and onAdding follow the same
          // promise. For a sprite it resolves once the sprite has loaded, which can be before the
          // editor selects it.
          const added = addMaterial(session, chosen, libraryType === 'LAYER')
          void layers.whileAdding(added)
          onAdding?.(added)
        }
        // Also reached without a choice; the library then just closes.
        onRequestClose()
      }}
      onAddPaint={isSprites ? () => void paintSprite(session) : undefined}
      uploadMaterials={file => store.dispatch(uploadToOSS(file, plan.uploadType!))}
      onDeleteItem={material => void store.dispatch(deleteItem(material))}
      // A homework is done in the project that it came with.
      onLoadProject={isHomework ? undefined : handleLoadProject}
      onRequestClose={onRequestClose}
    />
  )
}
