import type { ChildProcess } from 'node:child_process'
import type { Readable, Writable } from 'node:stream'
import { Connection } from 'puppeteer-core/internal/cdp/Connection.js'
import { PipeTransport } from 'puppeteer-core/internal/node/PipeTransport.js'

export type BrowserControl = Connection
/** Talks to one page. */
export type PageSession = Awaited<ReturnType<Connection['createSession']>>

/** The package's connection alone: the rest of it would hold up and watch every page, frame and worker. */
export function controlOf({ stdio: [, , , commands, answers] }: ChildProcess): BrowserControl {
  return new Connection('', new PipeTransport(commands as Writable, answers as Readable))
}
