/** Gives the test's canvases a context that draws nothing: geometry can be tested without a browser. */
export function stubCanvas(): void {
  const pixel = { data: [0, 0, 0, 255] }
  const methods: Record<string, () => unknown> = {
    getImageData: () => pixel,
    measureText: () => ({ width: 10, fontBoundingBoxAscent: 8, fontBoundingBoxDescent: 2 }),
  }
  const context = new Proxy({} as Record<string, unknown>, {
    get: (own, name: string) => own[name] ?? methods[name] ?? (() => undefined),
  })
  HTMLCanvasElement.prototype.getContext = (() => context) as never
  // Nor does it lay out pictures.
  Object.assign(SVGElement.prototype, { getCTM: () => null })
}
