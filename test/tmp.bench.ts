/*
 * Runs a script from a fixed path inside the program-speed page, prints its result and reports no
 * measurements of its own.
 */
import { readFileSync } from 'node:fs'
import { closeSharedBrowser, sharedBrowser } from './harness/browser'
export default async () => {
  const browser = await sharedBrowser()
  const page = await browser.newPage()
  await page.goto('http://127.0.0.1/test/pages/program-speed.html', { waitUntil: 'load' })
  console.log(await page.evaluate(readFileSync('/tmp/vmx/b/code.js', 'utf8')))
  await page.close()
  await closeSharedBrowser()
  return []
}
