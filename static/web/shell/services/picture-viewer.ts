import { reactive } from 'vue'

const step = 0.08

/** The picture on show. Sizes are 0 until it has loaded; left and top are those of its corner in the layer. */
export const viewer = reactive({
  previewPicVisible: false,
  /** The page has a layer of its own for it. */
  inPage: false,
  src: '',
  picWidth: 0,
  picHeight: 0,
  scale: 1,
  left: 0,
  top: 0,
})

/** The address of the picture on show, until it is known. */
let coming: Promise<string> | undefined

/** Shows one picture over the whole window, to be zoomed and moved. */
export const $previewPic = {
  show(src: string): void {
    coming = undefined
    // The picture would not load once more, and so never find its size.
    if (viewer.previewPicVisible && viewer.src === src) return
    Object.assign(viewer, {
      previewPicVisible: true,
      src,
      picWidth: 0,
      picHeight: 0,
      scale: 1,
      left: 0,
      top: 0,
    })
  },
  /** Opens at once. Fails when no picture comes, unless the student has gone on by then. */
  async showComing(address: Promise<string>): Promise<void> {
    $previewPic.show('')
    coming = address
    try {
      const src = await address
      if (coming === address) $previewPic.show(src)
    } catch (error) {
      if (coming !== address) return
      $previewPic.close()
      throw error
    }
  },
  close(): void {
    coming = undefined
    viewer.previewPicVisible = false
  },
  enlarge(): void {
    zoom(step)
  },
  narrow(): void {
    if (viewer.scale > step) zoom(-step)
  },
}

/** Zooms about the picture's centre. */
function zoom(change: number): void {
  viewer.scale = Math.round((viewer.scale + change) * 100) / 100
  viewer.left -= (viewer.picWidth * change) / 2
  viewer.top -= (viewer.picHeight * change) / 2
}
