import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { errorText, log, logFailure } from '../log'
import type { MaterialsMenu } from '../server/ide-api'
import { useSession } from '../session/use-session'
import {
  activeList,
  type Category,
  libraryTypes,
  selectCategory,
  selectTag,
  setLibrary,
  type Tag,
} from '../store/library'
import { useGui } from '../store/store'
import { fetchData, fetchUserData, searchData } from './library-requests'

/** What a library shows. */
export interface LibraryPlan {
  /** Below the search; the first one's list is shown at the start. */
  categories(menu: MaterialsMenu): Category[]
  /** Kinds of materials that are searched. */
  searchTypes: string | readonly string[]
  /** Kind of the student's own materials, where the library has them. */
  uploadType?: string
  /** Records that the categories did not come. */
  noteFailure?(error: unknown): void
}

const noteNetworkError = (error: unknown) =>
  logFailure('open_res_library', ['res_library'], `network error: ${errorText(error)}`)

/** The lists of a library from its opening on, and what the student does to go through them. */
export function useLibrary({
  categories,
  searchTypes,
  uploadType = '',
  noteFailure = noteNetworkError,
}: LibraryPlan) {
  const { store, api } = useSession()
  const data = useGui(gui => gui.library)
  const [menuFailed, setMenuFailed] = useState(false)
  const searched = useRef('')
  const beforeSearch = useRef<ReturnType<typeof activeList>>(undefined)
  const isOpen = useRef(false)
  const { dispatch } = store

  // Before anything is painted: the store still holds what the last library showed.
  useLayoutEffect(() => {
    isOpen.current = true
    dispatch(setLibrary([{ title: '搜索', type: libraryTypes.search, hide: true }]))
    void loadMenu()
    return () => {
      isOpen.current = false
    }
  }, [])

  // What was refused because the login had ended is loaded after the next one.
  const token = useGui(gui => gui.token)
  useEffect(() => {
    if (activeList(store.getState().scratchGui.library)?.list.failed) onScroll()
  }, [token])

  async function loadMenu() {
    setMenuFailed(false)
    try {
      const menu = await api.getMaterialsMenu()
      if (!isOpen.current) return
      log('open_res_library', ['res_library'], 'getMaterialsMenu')
      const [search] = store.getState().scratchGui.library
      const shown = categories(menu)
      dispatch(setLibrary([search!, ...shown]))
      // The student may have searched already.
      if (search!.active) return
      showFirst()
    } catch (error) {
      if (!isOpen.current) return
      noteFailure(error)
      setMenuFailed(true)
    }
  }

  function showFirst() {
    const first = store.getState().scratchGui.library.find(({ hide }) => !hide)
    if (first && !first.list) onCateSelect(first)
    else if (first?.list?.[0]) onTagSelect(first, first.list[0])
  }

  function onCateSelect(category: Category) {
    if (category.list) {
      dispatch(selectCategory(category.type))
      return
    }
    dispatch(selectTag(category.type))
    if (!category.data) void dispatch(fetchUserData(uploadType))
  }

  function onTagSelect(category: Category, tag: Tag) {
    dispatch(selectTag(category.type, tag.title))
    if (!tag.data) void dispatch(fetchData(category.type, tag))
  }

  function onSearch(text: string) {
    if (!text) return
    searched.current = text
    const shown = activeList(store.getState().scratchGui.library)
    if (shown?.category.type !== libraryTypes.search) beforeSearch.current = shown
    dispatch(selectTag(libraryTypes.search))
    void dispatch(searchData(searchTypes, text, 1))
  }

  /** Back to the list from before the search, unless another one has been chosen since. */
  function onSearchEnd() {
    if (activeList(store.getState().scratchGui.library)?.category.type !== libraryTypes.search) return
    const { category, tag } = beforeSearch.current ?? {}
    dispatch(selectTag(category?.type ?? '', tag?.title))
    if (!category) showFirst()
  }

  /** The next page of the list on screen. */
  function onScroll() {
    const shown = activeList(store.getState().scratchGui.library)
    if (!shown || shown.category.type === libraryTypes.theme) return
    const { category, tag } = shown
    if (category.type === libraryTypes.search) void dispatch(searchData(searchTypes, searched.current))
    else if (tag) void dispatch(fetchData(category.type, tag))
    else void dispatch(fetchUserData(uploadType))
  }

  return {
    data,
    menuFailed,
    onRetryMenu: () => void loadMenu(),
    onCateSelect,
    onTagSelect,
    onSearch,
    onSearchEnd,
    onScroll,
  }
}
