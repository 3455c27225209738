import { publicFiles } from '../deployment'
import { relayed } from '../relay'

/** Bytes of the file that is downloaded, and of what is sent. */
export const downloadSize = 15_655_961
export const uploadSize = 13_631_488

const downloadLimit = 60_000

/** Speeds are whole bytes a millisecond, shown as KB/s. */
export interface Speeds {
  received: number
  download: number
  upload: number
  /** Milliseconds until the first bytes came. */
  firstByte: number
}

export interface SpeedTest {
  /** Sends `uploadSize` bytes, and tells how many have left. */
  send(progress: (sent: number) => void, signal: AbortSignal): Promise<unknown>
  /** Milliseconds after which the sending ends, whatever has left. */
  uploadLimit: number
  onProgress(speeds: Speeds): void
  signal: AbortSignal
}

/**
 * Measures the download, then the upload. What fails or takes too long counts with what it has reached; only the end of
 * the signal lets the test fail.
 */
export async function testSpeed({ send, uploadLimit, onProgress, signal }: SpeedTest): Promise<Speeds> {
  let speeds: Speeds = { received: 0, download: 0, upload: 0, firstByte: 0 }
  const report = (fields: Partial<Speeds>) => {
    speeds = { ...speeds, ...fields }
    if (!signal.aborted) onProgress(speeds)
  }
  // Tablets of some years ago cannot join signals.
  const within = (limit: number) => {
    const ending = new AbortController()
    const end = () => ending.abort()
    signal.addEventListener('abort', end)
    setTimeout(end, limit)
    return ending.signal
  }

  signal.throwIfAborted()
  let passed = stopwatch()
  await receive(received => {
    const time = passed()
    report({ received, download: speedOf(received, time), firstByte: speeds.firstByte || time })
  }, within(downloadLimit)).catch(() => {})
  signal.throwIfAborted()

  passed = stopwatch()
  const ended = within(uploadLimit)
  const sending = send(sent => {
    if (!ended.aborted) report({ upload: speedOf(sent, passed()) })
  }, ended)
  const limit = new Promise(done => ended.addEventListener('abort', done))
  await Promise.race([sending, limit]).catch(() => {})
  signal.throwIfAborted()
  return speeds
}

/** 1: good, 2: average, 3: slow. */
export function speedLevel(speed: number): 1 | 2 | 3 {
  if (speed < 256) return 3
  return speed < 512 ? 2 : 1
}

export const speedWords = { 1: '正常', 2: '一般', 3: '很慢' } as const

/** What a page sends where no main process does it. */
export function uploadForm(): FormData {
  const form = new FormData()
  form.append('files', new Blob([new Uint8Array(uploadSize)]))
  return form
}

const speedOf = (bytes: number, time: number) => Math.floor(bytes / time)

function stopwatch(): () => number {
  const start = performance.now()
  return () => Math.max(1, Math.round(performance.now() - start))
}

async function receive(progress: (received: number) => void, signal: AbortSignal) {
  // No cache may answer.
  const response = await fetch(relayed(`${publicFiles().content}/speedtest.zip?v=${Date.now()}`), { signal })
  if (!response.ok || !response.body) throw new Error(`No speed test file: ${response.status}`)
  const reader = response.body.getReader()
  let received = 0
  for (;;) {
    const { done, value } = await reader.read()
    if (done) return
    received += value.length
    progress(received)
  }
}
