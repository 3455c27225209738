/**
 * Leaves out what changes in a project without any word to a watching IDE: variables that no block names, comments
 * that belong to none, and how monitors look.
 */
export function withoutUntold(text: string): Record<string, unknown> {
  // biome-ignore lint/suspicious/noExplicitAny: a project as it lies in its file
  const { meta: _, recordMonitors, ...document } = JSON.parse(text) as any
  const blocks = JSON.stringify(document.targets.map((target: { blocks: object }) => target.blocks))
  const isNamed = (id: string) => blocks.includes(JSON.stringify(id))
  for (const target of document.targets) {
    const notes = Object.entries<{ blockId: string | null }>(target.comments ?? {})
    target.comments = Object.fromEntries(notes.filter(([, { blockId }]) => blockId))
    for (const kind of ['variables', 'lists', 'broadcasts'])
      target[kind] = Object.fromEntries(Object.entries(target[kind] ?? {}).filter(([id]) => isNamed(id)))
  }
  const shown = recordMonitors.filter((monitor: { id: string; visible: boolean }) => monitor.visible)
  const monitors = shown.map(({ id, params }: { id: string; params: object }) => [id, params])
  return { ...document, monitors: Object.fromEntries(monitors) }
}

/**
 * Runs in an empty page: opens two IDEs side by side, of which the second repeats what the first one tells. Afterwards
 * `differences` says where they are apart.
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
  const project = await child.tavoIde.getProjectData({ auto: true })
  await watcher.tavoIde.loadProject(URL.createObjectURL(project))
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
      scripts[block.id] = [block.toString(), x, y]
    }
    const shown = (selector: string) =>
      [...(page.document as Document).querySelectorAll(selector)]
        .filter(element => element.checkVisibility())
        .map(element => element.textContent)
    const isBlocks = editorTab.activeTabIndex === 0
    return {
      tab: editorTab.activeTabIndex,
      edited: vm.editingTarget.id,
      scripts: isBlocks ? scripts : {},
      view: isBlocks ? [workspace.scrollX, workspace.scrollY, workspace.scale * 100] : [],
      monitors: shown('[data-monitor]'),
      tiles: shown('button[aria-pressed]'),
    }
  }
  const found: string[] = []
  const compare = (path: string, here: Page, there: Page) => {
    if (Object.is(here, there) || Math.abs(here - there) <= 1) return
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
      compare('project', projectOf(child), projectOf(watcher))
      compare('screen', screenOf(child), screenOf(watcher))
      return [...found]
    },
  })
}
