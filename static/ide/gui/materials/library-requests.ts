/*
 * Loads the lists of the library page by page and uploads or deletes the student's own materials,
 * as thunks that get the API as their extra argument. The fetching functions only choose a list
 * and a query; one shared routine does the paging, records the progress in the store and drops
 * answers that come too late. A failed fetch becomes a state of its list, while a refused upload
 * or deletion becomes an alert. A successful upload ends with a fetch of the first page of the
 * student's own list.
 */
import type { ThunkAction, UnknownAction } from '@reduxjs/toolkit'
import { decodePicture } from '#ide/vm/picture'
import { baseName } from '../assets/import-file'
import { shrinkPicture } from '../assets/shrink-picture'
import { errorText, log, logFailure } from '../log'
import { idePage } from '../page'
import type { IdeApi } from '../server/ide-api'
import {
  type Category,
  deleteElement,
  findList,
  libraryTypes,
  type Material,
  type MaterialList,
  pageLength,
  type SpriteDescription,
  selectTag,
  setFetchData,
  setFetchStatus,
  type Tag,
} from '../store/library'

export type LibraryThunk = ThunkAction<
  Promise<void>,
  { scratchGui: { library: Category[]; token: string } },
  { api: IdeApi },
  UnknownAction
>

const event = 'open_res_library'
const tags = ['res_library']
const note = (message: string) => log(event, tags, message)
const warn = (message: string) => logFailure(event, tags, message)

/** The newest request of each list. The answer to an older one comes too late. */
const newest = new WeakMap<MaterialList, object>()

interface Reply {
  materials?: unknown[]
  total: number
}

/** Asks for a page of the list, or for the next one. The first page replaces what the list held. */
function fetchPage(
  type: string,
  tagTitle: string | undefined,
  page: number | undefined,
  ask: (api: IdeApi, paging: { page: number; per: number }, token: string) => Promise<Reply>,
): LibraryThunk {
  return async (dispatch, getState, { api }) => {
    const find = () => findList(getState().scratchGui.library, type, tagTitle)
    const list = find()
    // Page 1 asked for outright gets past both checks, since a new search or a refresh must
    // replace what is there. Otherwise a list that is finished or busy asks nothing, which keeps
    // quick scrolling from loading a page twice.
    if (!list || (page !== 1 && (list.finished || list.fetching))) return
    // An empty object serves as the mark of this request; only its identity matters.
    const request = {}
    // Lists are compared as objects, so the reducers must keep the same object while a list
    // changes. If they put a copy in its place, every answer would count as late.
    newest.set(list, request)
    // Another library may have opened meanwhile, with lists of its own.
    const isLate = () => newest.get(list) !== request || find() !== list
    // Set before the request, so that a second dispatch already finds the list busy. The last
    // argument looks at the page asked for, not the one worked out below, so scrolling never
    // counts as starting over.
    dispatch(setFetchStatus(type, tagTitle, true, page === 1))
    // A list without a page yet gets 1; one that holds page 2 gets 3.
    const wanted = page ?? (list.page ?? 0) + 1
    try {
      const { materials, total } = await ask(
        api,
        { page: wanted, per: pageLength },
        getState().scratchGui.token,
      )
      // A late answer leaves even the busy mark alone, because that now belongs to the newer
      // request.
      if (isLate()) return
      // Without materials the list is given an empty page with total 0 and page 0, which ends it
      // but keeps what it held.
      dispatch(
        materials
          ? setFetchData(type, tagTitle, materials.map(readMaterial), total, wanted)
          : setFetchData(type, tagTitle, [], 0, 0),
      )
    } catch {
      // The page number stays as it was, so the next attempt asks for the same page.
      if (!isLate()) dispatch(setFetchStatus(type, tagTitle, false))
    }
  }
}

/** What cannot be read counts, so that the list knows where it stands, but is not shown. */
function readMaterial(sent: unknown): Material {
  const material = sent as Material & { json?: unknown }
  // Absent, empty or already parsed JSON goes through unchanged.
  if (typeof material.json !== 'string' || !material.json) return material
  try {
    return { ...material, json: JSON.parse(material.json) }
  } catch {
    return { ...material, hide: true }
  }
}

/** A page of a tag of the catalogue. */
export function fetchData(type: string, tag: Tag, page?: number): LibraryThunk {
  return fetchPage(type, tag.title, page, (api, paging) =>
    api.getMaterials({ category_id: tag.id, type, ...paging }),
  )
}

/** A page of what the catalogue has for a word. */
export function searchData(types: string | readonly string[], keyword: string, page?: number): LibraryThunk {
  // One kind is sent as type, several as types.
  const kinds = typeof types === 'string' ? { type: types } : { types: [...types] }
  return fetchPage(libraryTypes.search, undefined, page, (api, paging) =>
    api.getMaterials({ tags: [keyword], ...kinds, ...paging }),
  )
}

/** A page of the student's own materials. */
export function fetchUserData(type: string, page?: number): LibraryThunk {
  return fetchPage(libraryTypes.upload, undefined, page, async (api, paging, token) => {
    try {
      const reply = await api.materialsUser({ token, type, ...paging })
      note(`fetchUserData materialsUser type: ${type}; page = ${paging.page}`)
      return reply
    } catch (error) {
      warn(`fetchUserData materialsUser exception: ${errorText(error)}`)
      // Thrown on so that the shared routine marks the list as failed.
      throw error
    }
  })
}

/** Keeps a picture among the student's own materials. Fails, before anything is sent, for what is no picture. */
export function uploadToOSS(file: File, type: string): LibraryThunk {
  return async (dispatch, getState, { api }) => {
    // This check, the shrinking and the decoding stand outside the try below, so their errors
    // reach the caller instead of the alert.
    if (file.type !== 'image/png' && file.type !== 'image/jpeg') throw new Error(`No picture: ${file.type}`)
    const bytes = await shrinkPicture(new Uint8Array(await file.arrayBuffer()), file.type)
    // Measured after shrinking, so that the size and centre fit the picture that is stored.
    const { naturalWidth: width, naturalHeight: height } = await decodePicture(bytes, file.type)
    const own = () => findList(getState().scratchGui.library, libraryTypes.upload)
    // Remembered to tell later whether the same library is still open.
    const list = own()
    const { token } = getState().scratchGui
    try {
      const form = new FormData()
      form.append('files', new File([bytes], file.name, { type: file.type }))
      form.append('token', token)
      // An empty answer throws below and ends in the alert. From /assets/b.png?v=2 the query goes
      // first, then the folders, which leaves b.png.
      const { access_urls } = await api.uploadResources(form)
      note('uploadResources success. ')
      // Some services answer whole addresses.
      const storedName = access_urls[0]!.split(/[?#]/)[0]!.split('/').pop()!
      const material = ownMaterial(type, baseName(file.name), storedName, width, height)
      note('createUploadObj success. ')
      await api.uploadMaterialsBatch({ token, materials: [material] })
      note('uploadMaterialsBatch success. ')
    } catch {
      warn('uploadToOSS exception: ')
      idePage.customAlert?.('上传失败，请重试')
      return
    }
    // The material is stored by now; only the view of a library opened since is left alone.
    if (own() !== list) return
    dispatch(selectTag(libraryTypes.upload))
    // Page 1 outright, because a finished list would otherwise not load again.
    await dispatch(fetchUserData(type, 1))
  }
}

/**
 * A sprite gets a full description with one costume, centred on the picture. Anything else becomes
 * a costume whose JSON is just the size, such as [101,60,1].
 */
function ownMaterial(type: string, name: string, storedName: string, width: number, height: number) {
  if (type !== libraryTypes.sprite)
    return {
      cover_url: storedName,
      material_url: storedName,
      json: JSON.stringify([width, height, 1]),
      title: name,
      type: libraryTypes.costume,
    }
  const description: SpriteDescription = {
    currentCostumeIndex: 0,
    direction: 0,
    isDraggable: false,
    objName: name,
    rotationStyle: 'normal',
    scale: 1,
    scratchX: 0,
    scratchY: 0,
    visible: true,
    costumes: [
      {
        baseLayerID: -1,
        baseLayerMD5: storedName,
        bitmapResolution: 1,
        costumeName: name,
        rotationCenterX: width / 2,
        rotationCenterY: height / 2,
      },
    ],
  }
  return { cover_url: storedName, type, title: name, json: JSON.stringify(description) }
}

/** Deletes one of the student's own materials. */
export function deleteItem(material: Material): LibraryThunk {
  return async (dispatch, getState, { api }) => {
    const id = material.id!
    try {
      // The service comes first, so a refused deletion leaves the list as it was.
      await api.deleteMaterial({ id, token: getState().scratchGui.token })
      dispatch(deleteElement(material))
      note(`deleteItem id: ${id}`)
    } catch (error) {
      warn(`deleteItem exception: ${errorText(error)}`)
      idePage.customAlert?.('删除失败，请重试')
    }
  }
}
