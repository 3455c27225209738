import type { UnknownAction } from '@reduxjs/toolkit'
import { action } from './action'

/** Kinds of materials and of the library's categories; they travel to the service and back. */
export const libraryTypes = {
  /** A picture for the costume in the paint editor. The service knows it as a costume. */
  layer: 'LAYER',
  costume: 'CHARACTER',
  sprite: 'SPRITE',
  backdrop: 'BACKGROUND',
  sound: 'AUDIO',
  /** The student's own materials. */
  upload: 'UPLOAD',
  search: 'SEARCH',
  theme: 'THEME',
} as const

/** A sprite in the older form of sprite files, which the service keeps. */
export interface SpriteDescription {
  objName: string
  costumes: {
    costumeName: string
    baseLayerID: number
    /** File name of the picture in the asset folder. */
    baseLayerMD5: string
    bitmapResolution: number
    rotationCenterX: number
    rotationCenterY: number
  }[]
  currentCostumeIndex: number
  scratchX: number
  scratchY: number
  scale: number
  direction: number
  rotationStyle: 'normal'
  isDraggable: boolean
  visible: boolean
  sounds?: unknown[]
  spriteInfo?: object
}

/** Spelled so by the service; what is built in is made alike. */
interface MaterialBase {
  /** Built-in materials have none. */
  id?: string | number
  title: string
  /** Of the costume that comes of it, instead of the title. */
  name?: string
  /** File name of the thumbnail in the asset folder. */
  cover_url?: string
  /** File name of the picture or sound in the asset folder. */
  material_url?: string
  /** Where the picture lies when that is outside the asset folder. */
  rawURL?: string
  /** Not shown. */
  hide?: boolean
}

export interface SpriteMaterial extends MaterialBase {
  type: 'SPRITE'
  json?: SpriteDescription
}

export interface PictureMaterial extends MaterialBase {
  type: 'CHARACTER' | 'BACKGROUND'
  /** Of a vector costume the rotation centre, else width and height; then the resolution, if it is not 1. */
  json?: [number, number, number?]
}

export interface SoundMaterial extends MaterialBase {
  type: 'AUDIO'
  json?: { format: string; rate: number; sampleCount: number }
}

export type Material = SpriteMaterial | PictureMaterial | SoundMaterial

/** Materials that come at a time. */
export const pageLength = 100

/** A list that comes page by page. */
export interface MaterialList {
  /** It is the one on screen. */
  active?: boolean
  data?: Material[]
  /** The last page that has come, from 1. */
  page?: number
  total?: number
  fetching?: boolean
  finished?: boolean
  /** The last request came to nothing. */
  failed?: boolean
}

export interface Tag extends MaterialList {
  id: string | number
  title: string
  /** File name of the picture that introduces a theme. */
  cover_url?: string
}

/** A category is a list itself when it has no tags. */
export interface Category extends MaterialList {
  title: string
  type: string
  iconName?: string
  hide?: boolean
  list?: Tag[]
  /** The tags are folded away. */
  isFolded?: boolean
}

export const setLibrary = action('scratch-gui/library/SET_LIBRARY', (data: Category[]) => ({ data }))
/** Folds or unfolds a category. */
export const selectCategory = action('scratch-gui/library/SELECT_CATEGORY', (cateType: string) => ({
  cateType,
}))
/** Shows a tag's list, or without a title that of the category. */
export const selectTag = action(
  'scratch-gui/library/SELECT_TAG',
  (cateType: string, tagTitle?: string | null) => ({ cateType, tagTitle }),
)
/** A request begins, or has failed. */
export const setFetchStatus = action(
  'scratch-gui/library/SET_FETCH_STATUS',
  (cateType: string, tagTitle: string | undefined, fetching: boolean, reset = false) => ({
    cateType,
    tagTitle,
    fetching,
    reset,
  }),
)
export const setFetchData = action(
  'scratch-gui/library/SET_FETCH_DATA',
  (cateType: string, tagTitle: string | undefined, data: Material[], total: number, page: number) => ({
    cateType,
    tagTitle,
    data,
    total,
    page,
  }),
)
export const deleteElement = action('scratch-gui/library/DELETE_ELEMENT', (item: Material) => ({ item }))

export function findList(
  library: Category[],
  type: string,
  tagTitle?: string | null,
): MaterialList | undefined {
  const category = library.find(candidate => candidate.type === type)
  return tagTitle ? category?.list?.find(({ title }) => title === tagTitle) : category
}

/** The list on screen, with where it stands. */
export function activeList(
  library: Category[],
): { category: Category; tag?: Tag; list: MaterialList } | undefined {
  for (const category of library) {
    const tag = category.list?.find(({ active }) => active)
    if (tag || category.active) return { category, tag, list: tag ?? category }
  }
}

/**
 * The categories of the library that is open. The list is a new one after each change, but its records stay the same:
 * whoever holds one sees how far it has come.
 */
export function library(state: Category[] = [], action: UnknownAction): Category[] {
  if (setLibrary.match(action)) return action.payload.data
  if (selectCategory.match(action)) {
    const category = state.find(({ type }) => type === action.payload.cateType)
    if (category) category.isFolded = !category.isFolded
  } else if (selectTag.match(action)) {
    const { cateType, tagTitle } = action.payload
    for (const category of state) {
      category.active = category.type === cateType && !tagTitle
      for (const tag of category.list ?? []) tag.active = category.type === cateType && tag.title === tagTitle
    }
  } else if (setFetchStatus.match(action)) {
    const { cateType, tagTitle, fetching, reset } = action.payload
    const list = findList(state, cateType, tagTitle)
    if (list) {
      Object.assign(list, { fetching, failed: !fetching })
      if (reset) Object.assign(list, { data: [], page: 0, total: 0, finished: false })
    }
  } else if (setFetchData.match(action)) {
    const { cateType, tagTitle, data, total, page } = action.payload
    const list = findList(state, cateType, tagTitle)
    if (list) {
      const known = new Set(list.data?.map(({ id }) => id))
      const all = [...(list.data ?? []), ...data.filter(({ id }) => id === undefined || !known.has(id))]
      // A page without anything is the last one, even if something was deleted meanwhile and the count is never reached.
      const finished = all.length >= total || !data.length
      Object.assign(list, { fetching: false, failed: false, data: all, total, page, finished })
    }
  } else if (deleteElement.match(action)) {
    const own = findList(state, libraryTypes.upload)
    if (own?.data) {
      own.data = own.data.filter(item => item !== action.payload.item)
      // The service's pages have moved up: what is only in part here comes once more.
      own.page = Math.floor(own.data.length / pageLength)
    }
  } else return state
  return [...state]
}
