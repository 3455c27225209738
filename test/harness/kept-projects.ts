import type { Frame, Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'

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

/** Waits until this window has kept its project under this name, and may then damage it. */
export const kept = (page: Page, name: string, spoils = false) =>
  page.evaluate(
    async (name, spoils) => {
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
        const project = await run<{ name: string } | undefined>(items => items.get(key))
        if (project?.name !== name) continue
        if (spoils) await run(items => items.put({ ...project, file: new Blob(['damaged']) }, key))
        return database.close()
      }
    },
    name,
    spoils,
  )
