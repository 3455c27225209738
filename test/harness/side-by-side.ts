/**
 * Leaves out what changes in a project without any word to a watching IDE: its name, variables that no block names,
 * comments that belong to none, how monitors look, and what sounds hold. Pictures may have other ids there.
 */
export function withoutUntold(text: string): Record<string, unknown> {
  // biome-ignore lint/suspicious/noExplicitAny: a project as it lies in its file
  const { meta: _, name: _name, recordMonitors, ...document } = JSON.parse(text) as any
  const blocks = JSON.stringify(document.targets.map((target: { blocks: object }) => target.blocks))
  const isNamed = (id: string) => blocks.includes(JSON.stringify(id))
  for (const target of document.targets) {
    const notes = Object.entries<{ blockId: string | null }>(target.comments ?? {})
    target.comments = Object.fromEntries(notes.filter(([, { blockId }]) => blockId))
    target.sounds = target.sounds.map(({ name }: { name: string }) => name)
    for (const costume of target.costumes)
      for (const name of ['assetId', 'md5ext', 'dataFormat']) delete costume[name]
    for (const [id, block] of Object.entries(target.blocks)) {
      // A loose variable or list.
      if (Array.isArray(block)) target.blocks[id] = { names: block.slice(0, 3), x: block[3], y: block[4] }
    }
    for (const kind of ['variables', 'lists', 'broadcasts'])
      target[kind] = Object.fromEntries(Object.entries(target[kind] ?? {}).filter(([id]) => isNamed(id)))
  }
  const shown = recordMonitors.filter((monitor: { id: string; visible: boolean }) => monitor.visible)
  const monitors = shown.map(({ id, params }: { id: string; params: object }) => [id, params])
  return { ...document, monitors: Object.fromEntries(monitors) }
}

/**
 * Runs in an empty page: opens a project in two IDEs side by side, of which the second repeats what the first one tells.
 * Afterwards `differences` says where they are apart.
 */
export async function watchEachOther(address: string): Promise<void> {
  // biome-ignore lint/suspicious/noExplicitAny: the pages' own objects, which have no types here
  type Page = any
  const until = async (isThere: () => unknown) => {
    while (!isThere()) await new Promise(done => setTimeout(done, 50))
  }
  const [child, watcher] = ['0', '1280px'].map(left => {
    const frame = document.createElement('iframe')
    Object.assign(frame.style, {
      position: 'fixed',
      left,
      top: 0,
      width: '1280px',
      height: '800px',
      border: 0,
    })
    frame.src = new URL(address, location.origin).href
    document.body.append(frame)
    return frame.contentWindow as Page
  })
  await until(() => child.tavoIde && watcher.tavoIde)
  await until(() => [child, watcher].every(page => page.document.querySelector('.blocklyDraggable')))
  const told: unknown[] = []
  child.tavoIde.startCapture((event: object) => {
    const text = JSON.stringify(event)
    told.push(`${Math.round(performance.now())} ${text}`)
    watcher.tavoIde.synCaptureEvent(JSON.parse(text))
  }, 200)

  const projectOf = (page: Page): object => {
    const { vm } = page.store.getState().scratchGui
    const { workspaceMetrics, ...document } = page.parent.withoutUntold(vm.toJSON())
    // Of sprites that the child has not looked at yet there is none.
    const views = child.store.getState().scratchGui.vm.getWorkspaceMetrics()
    const known = Object.entries(workspaceMetrics ?? {}).filter(([id]) => Object.hasOwn(views, id))
    return { ...document, views: Object.fromEntries(known) }
  }
  const screenOf = (page: Page): object => {
    const { vm, editorTab, workspace: area } = page.store.getState().scratchGui
    const { workspace } = area
    const scripts: Record<string, unknown> = {}
    for (const block of workspace.getAllBlocks(false)) {
      if (block.isInsertionMarker() || block.isShadow()) continue
      const { x, y } = block.getRelativeToSurfaceXY()
      scripts[block.id] = { text: block.toString(), x, y }
    }
    const shown = (selector: string) =>
      [...(page.document as Document).querySelectorAll(selector)]
        .filter(element => element.checkVisibility())
        // But for a sound's length.
        .map(element => element.textContent.replace(/^[\d.]+ 秒/, ''))
    const { scrollX, scrollY, scale } = workspace
    const isBlocks = editorTab.activeTabIndex === 0
    // The scripts say how far a view can go. Of comments that belong to none, which count there too, nobody is told.
    const ground = child.store.getState().scratchGui.workspace.workspace
    const isAlike = ground.getTopBlocks(false).length > 0 && !ground.getTopComments(false).length
    return {
      tab: editorTab.activeTabIndex,
      edited: vm.editingTarget.id,
      scripts: isBlocks ? scripts : {},
      view: isBlocks && isAlike ? { scrollX, scrollY, scale } : {},
      monitors: shown('[data-monitor]'),
      tiles: shown('button[aria-pressed]'),
    }
  }
  /** The stage in so few pixels that places which are rounded differ little; none after a run, until it is undone. */
  const stageOf = (page: Page): Uint8ClampedArray | undefined => {
    const { runtime } = page.store.getState().scratchGui.vm
    if (runtime.targets.some((target: { state: unknown }) => target.state)) return undefined
    const [width, height] = [32, 24]
    const context = new OffscreenCanvas(width, height).getContext('2d')!
    context.imageSmoothingQuality = 'high'
    context.drawImage(runtime.renderer.keepStill()(), 0, 0, width, height)
    return context.getImageData(0, 0, width, height).data
  }
  const found: string[] = []
  const compareStages = () => {
    const [here, there] = [stageOf(child), stageOf(watcher)]
    if (!here || !there) return
    const apart = here.filter((value, at) => Math.abs(value - there[at]!) > 40).length
    if (apart) found.push(`stage: ${apart} of ${here.length} values differ`)
  }
  /** Places on the stage and in the workspace are rounded here and there, and that is seen larger in a near view. */
  const slack: Record<string, number> = { x: 1, y: 1, scrollX: 2, scrollY: 2, scale: 0.01 }
  const compare = (path: string, here: Page, there: Page) => {
    if (Object.is(here, there)) return
    const isNumber = typeof here === 'number' && typeof there === 'number'
    if (isNumber && Math.abs(here - there) <= (slack[path.split('/').at(-1)!] ?? 0)) return
    if (typeof here === 'object' && typeof there === 'object' && here && there) {
      for (const key of new Set([...Object.keys(here), ...Object.keys(there)]))
        compare(`${path}/${key}`, here[key], there[key])
    } else if (String(here) !== String(there))
      found.push(`${path}: ${JSON.stringify(here)}, the watcher has ${JSON.stringify(there)}`)
  }
  Object.assign(globalThis, {
    told,
    differences: () => {
      found.length = 0
      const [here, there]: Page[] = [projectOf(child), projectOf(watcher)]
      // One that was just written has no place yet in the child's program, but on the screen that is told.
      for (const [at, { comments }] of here.targets.entries())
        for (const [id, { x, y }] of Object.entries<Page>(comments))
          if (!x && !y) Object.assign(there.targets[at]?.comments[id] ?? {}, { x, y })
      compare('project', here, there)
      compare('screen', screenOf(child), screenOf(watcher))
      if (!found.length) compareStages()
      return [...found]
    },
  })
}
