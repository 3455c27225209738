import type { AxiosInstance } from 'axios'
import { now } from './clock'
import { deployment } from './deployment'
import { createHttp } from './http'

export const TrackerLevel = { debug: 1, info: 2, warn: 3, error: 4, fatal: 5 } as const

/** One record on its way to the log store, where every field is a text. */
export type TrackerLog = Record<string, unknown>

/** Spelled so in the log store, as are the ids and payloads that clients write: people search for them. */
export interface TrackerItem extends TrackerLog {
  event_id?: string
  sub_event_id?: string
  tags?: string[]
  /** 0 for a normal event, anything else for a failure. */
  code?: number
  message?: string
  payload?: unknown
}

export interface TrackerConfig {
  /** Time limit of one upload, in milliseconds. */
  TIME_OUT: number
  /** Length of the queue at which an upload starts. */
  MAX_CACHE_LOG_COUNT: number
  /** Period of the upload timer, in milliseconds. */
  UPLOAD_LOG_TIME_INTERVAL: number
  /** Most records that wait for the next upload; the oldest go first. */
  MAX_CACHED_ERROR_LOG_COUNT: number
}

export interface TrackerUpload {
  /** Names the client to the log store. */
  source(): string
  /** Sends the request; by default a client without any rules, so without the login token. */
  http?: Pick<AxiosInstance, 'post'>
  /** Keep every record in local storage at once, instead of only what a failed upload leaves. */
  keepEvery?: boolean
}

export interface TrackerOptions {
  /** Keeps the stored records of several clients of one origin apart. */
  projectName?: string
  config?: Partial<TrackerConfig>
  /** Without it the tracker sends nothing and holds its newest records. */
  upload?: TrackerUpload
  timestamp?(): string | number
}

type RealTime = boolean | { realTime?: boolean }

const uploadKey = 'trackerUploadLogs'
const unsentLimit = 200

/**
 * The log tracker of a page: stamps records, queues them and sends them in batches, each at least once. What waits or
 * is on its way survives a reload in local storage.
 */
export class Tracker {
  cacheLogs: TrackerLog[] = []
  uploadStatus: 'start' | 'end' = 'end'
  defaultParams: TrackerLog = {}
  readonly config: TrackerConfig = {
    TIME_OUT: 60_000,
    MAX_CACHE_LOG_COUNT: 50,
    UPLOAD_LOG_TIME_INTERVAL: 20_000,
    MAX_CACHED_ERROR_LOG_COUNT: 50,
  }
  readonly #cacheKey: string
  readonly #upload: TrackerUpload | undefined
  readonly #timestamp: () => string | number
  #inFlight: TrackerLog[] = []

  constructor({ projectName, config, upload, timestamp = now }: TrackerOptions = {}) {
    this.#cacheKey = `${upload ? 'trackerCacheLogs' : 'trackerErrorLogs'}${projectName ? `-${projectName}` : ''}`
    this.#upload = upload
    this.#timestamp = timestamp
    Object.assign(this.config, config)
    if (upload) this.syncLocalLogs()
    this.start()
  }

  async setConfig(config: Partial<TrackerConfig> = {}): Promise<void> {
    Object.assign(this.config, record(config))
  }

  /** Adds fields that every later record carries. */
  async addDefaultParams(fields: TrackerLog): Promise<void> {
    Object.assign(this.defaultParams, record(fields))
  }

  /** @param realTime send it now instead of with the next batch */
  logger(item: TrackerItem, realTime: RealTime = false): void {
    const log = { ...this.defaultParams, timestamp: this.#timestamp(), ...item }
    this.addCacheLogs(this.#upload ? formatItem(log) : log)
    if (typeof realTime === 'object' ? realTime.realTime : realTime) this.uploadLog()
  }

  debug(item: TrackerItem, realTime?: RealTime): void {
    this.logger({ ...item, level: TrackerLevel.debug }, realTime)
  }

  info(item: TrackerItem, realTime?: RealTime): void {
    this.logger({ ...item, level: TrackerLevel.info }, realTime)
  }

  warn(item: TrackerItem, realTime?: RealTime): void {
    this.logger({ ...item, level: TrackerLevel.warn }, realTime)
  }

  error(item: TrackerItem, realTime?: RealTime): void {
    this.logger({ ...item, level: TrackerLevel.error }, realTime)
  }

  fatal(item: TrackerItem, realTime?: RealTime): void {
    this.logger({ ...item, level: TrackerLevel.fatal }, realTime)
  }

  addCacheLogs(log: TrackerLog): void {
    this.cacheLogs.push(log)
    if (!this.#upload) this.cacheLogs.splice(0, this.cacheLogs.length - unsentLimit)
    else if (this.#upload.keepEvery) this.cache2Local()
    if (this.cacheLogs.length >= this.config.MAX_CACHE_LOG_COUNT) this.uploadLog()
  }

  /** Sends all that waits, unless a batch is on its way already. */
  async uploadLog(): Promise<void> {
    if (!this.#upload || !this.cacheLogs.length || this.uploadStatus === 'start') return
    this.uploadStatus = 'start'
    this.#inFlight = this.cacheLogs
    this.cacheLogs = []
    write(uploadKey, this.#inFlight)
    try {
      await this.#send(this.#upload, this.#inFlight)
      this.#inFlight = []
    } catch (error) {
      console.warn('error: ', String(error))
      this.cacheLogs = [...this.#inFlight, ...this.cacheLogs]
      this.#inFlight = []
      this.cache2Local()
    }
    this.uploadStatus = 'end'
    forget(uploadKey)
  }

  async #send({ source, http = createHttp(() => '') }: TrackerUpload, logs: TrackerLog[]): Promise<void> {
    const reply = await http.post(
      deployment().logStore,
      { __topic__: 'topic', __source__: source(), __logs__: logs },
      {
        timeout: this.config.TIME_OUT,
        headers: { 'x-log-apiversion': '0.6.0', 'x-log-bodyrawsize': '1' },
      },
    )
    if (reply.data?.code) throw new Error(`The log store refused a batch with code ${reply.data.code}`)
  }

  start(): void {
    setTimeout(() => {
      this.uploadLog()
      this.start()
    }, this.config.UPLOAD_LOG_TIME_INTERVAL)
  }

  /** Trims the queue to its newest records and keeps them in local storage. */
  cache2Local(): void {
    this.cacheLogs.splice(0, this.cacheLogs.length - this.config.MAX_CACHED_ERROR_LOG_COUNT)
    // Trackers of one origin share the key of the batch in flight, so it is no safe place for it alone.
    write(this.#cacheKey, [...this.#inFlight, ...this.cacheLogs])
  }

  /** Takes over what an earlier page left: the batch that was on its way, then the queue. */
  syncLocalLogs(): void {
    this.cacheLogs = [...read(uploadKey), ...read(this.#cacheKey)].map(formatItem)
    forget(uploadKey)
    this.cache2Local()
  }

  /** Keeps a record for `reportLogs` of a later start; when the list is full, the older ones stay. */
  cacheErrorLog(log: TrackerLog): void {
    write(this.#cacheKey, [...read(this.#cacheKey), log].slice(0, this.config.MAX_CACHED_ERROR_LOG_COUNT))
  }

  reportLogs(): void {
    const logs = read(this.#cacheKey)
    forget(this.#cacheKey)
    for (const log of logs) this.addCacheLogs(log)
  }
}

function record<Value>(value: Value): Value {
  if (!value || typeof value !== 'object') throw new Error('param error')
  return value
}

/** The record with the JSON text of every field that is no text yet; fields without one are left out. */
function formatItem(log: TrackerLog): TrackerLog {
  const texts = Object.entries(log).map(([name, value]) => [
    name,
    typeof value === 'string' ? value : json(value),
  ])
  return Object.fromEntries(texts.filter(([, text]) => text !== undefined))
}

function json(value: unknown): string | undefined {
  try {
    return JSON.stringify(value)
  } catch {
    return String(value)
  }
}

function read(key: string): TrackerLog[] {
  try {
    const logs: unknown = JSON.parse(localStorage.getItem(key) ?? '[]')
    return Array.isArray(logs) ? logs.filter(log => log && typeof log === 'object') : []
  } catch {
    return []
  }
}

function write(key: string, logs: TrackerLog[]): void {
  try {
    localStorage.setItem(key, JSON.stringify(logs))
  } catch {
    // A full storage must not stop the caller: the records still wait in memory.
  }
}

function forget(key: string): void {
  try {
    localStorage.removeItem(key)
  } catch {
    // Where nothing may be kept there is nothing to forget.
  }
}
