import { contentId } from '#ide/vm/asset-store'

const files = import.meta.glob<string>('./theme-pictures/*.svg', {
  query: '?raw',
  import: 'default',
  eager: true,
})

interface ThemePicture {
  /** Its id in the asset store. */
  id: string
  data: Uint8Array<ArrayBuffer>
}

let pictures: Map<string, ThemePicture> | undefined

/**
 * The pictures of the built-in themes by name. They are part of the page, so that a theme opens wherever the IDE runs,
 * and whoever watches the page has them too.
 */
export function themePictures(): ReadonlyMap<string, ThemePicture> {
  pictures ??= new Map(
    Object.entries(files).map(([path, svg]) => {
      const data = new TextEncoder().encode(svg)
      return [path.slice('./theme-pictures/'.length, -'.svg'.length), { id: contentId(data), data }]
    }),
  )
  return pictures
}
