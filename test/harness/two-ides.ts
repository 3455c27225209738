import type { ElementHandle } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import { type Ide, run } from './blocks'
import { withoutUntold } from './side-by-side'

declare const tavoIde: NonNullable<IdePage['tavoIde']>

/** The project as it would be saved, as far as another IDE can follow it. Typed numbers are texts until they are changed. */
export async function saved(ide: Ide): Promise<object> {
  const document = withoutUntold(await run<string>(ide, 'return vm.toJSON()'))
  return JSON.parse(JSON.stringify(document), (_, value) =>
    typeof value === 'number' ? String(Number(value.toFixed(6))) : value,
  )
}

/** @param file its address, or the file itself as one */
export const openFile = (ide: Ide, file: string) =>
  ide.evaluate(async address => {
    const file = await (await fetch(address)).blob()
    await tavoIde.loadProject(URL.createObjectURL(file))
  }, file)

/** Presses the entry or button that shows this text now. */
export async function choose(ide: Ide, text: string) {
  const found = await ide.waitForFunction(
    wanted =>
      [...document.querySelectorAll<HTMLElement>('button, li, .blocklyMenuItem')].find(
        element => element.innerText.trim() === wanted && element.checkVisibility(),
      ),
    { polling: 100 },
    text,
  )
  await (found.asElement() as ElementHandle<HTMLElement>).click()
}
