import type { Frame, Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import type { StoredProject } from '#web/class-window/stored-project'

declare const tavoIde: NonNullable<IdePage['tavoIde']>

/** Its timers are quick: what waits for the next round comes at once. */
export const hurryRounds = (page: Page) =>
  page.evaluateOnNewDocument(() => {
    const every = globalThis.setInterval
    const quick = (work: () => void, time: number) => every(work, Math.min(time, 1000))
    Object.assign(globalThis, { setInterval: quick })
  })

export async function rename(ide: Frame, name: string): Promise<void> {
  await ide.locator('[placeholder=项目名称]').fill(name)
  await ide.page().keyboard.press('Enter')
  await ide.waitForFunction(wanted => tavoIde.getProjectName() === wanted, { polling: 100 }, name)
}

/**
 * Waits until this window has kept its project like this, and answers the bytes of its file. Then it may be damaged, or
 * become one of an earlier version.
 */
export const kept = (
  page: Page,
  like: Partial<Pick<StoredProject, 'name' | 'unsaved' | 'givenId'>>,
  becomes?: 'damaged' | 'earlier',
) =>
  page.evaluate(
    async (like, becomes) => {
      const wanted = Object.entries(like) as [keyof typeof like, unknown][]
      const database = await new Promise<IDBDatabase>(done => {
        const opening = indexedDB.open('website')
        opening.onsuccess = () => done(opening.result)
      })
      const key = `projectData ${sessionStorage.getItem('windowId')}`
      const run = <Value>(request: (items: IDBObjectStore) => IDBRequest<Value>) =>
        new Promise<Value>(done => {
          const asked = request(database.transaction('items', 'readwrite').objectStore('items'))
          asked.onsuccess = () => done(asked.result)
        })
      for (;;) {
        const project = await run<StoredProject | undefined>(items => items.get(key))
        if (!project || wanted.some(([field, value]) => project[field] !== value)) continue
        if (becomes === 'damaged') project.file = new Blob(['damaged'])
        if (becomes === 'earlier') delete project.kind
        if (becomes) await run(items => items.put(project, key))
        database.close()
        return [...new Uint8Array(await project.file.arrayBuffer())]
      }
    },
    like,
    becomes,
  )

/** Waits until no project is left behind: whoever comes next in this browser would save it once more. */
export const nothingLeft = (page: Page) =>
  page.waitForFunction(
    async () => {
      const database = await new Promise<IDBDatabase>(done => {
        const opening = indexedDB.open('leftBehind')
        opening.onsuccess = () => done(opening.result)
      })
      const left = await new Promise<number>(done => {
        const asked = database.transaction('items').objectStore('items').count()
        asked.onsuccess = () => done(asked.result)
      })
      database.close()
      return left === 0
    },
    { polling: 100 },
  )
