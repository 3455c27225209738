/*
 * Compares the local page folders with the update server and downloads the newer ones, one after
 * the other, while the overlay's state follows. The source, both sets of versions and the run
 * counter are shared by the whole module. A slow download can offer the spare source; accepting it
 * starts a new run, which silences the one before. The overlay then stays on success or error
 * until close() is called.
 */
import { reactive } from 'vue'
import { type SpeedWatch, watchSpeed } from '#common/speed-watch'
import { isNewerVersion } from '#common/versions'
import type { PackageSource, PageVersions } from '#main/capabilities/page-folders'
import { createMsgBox } from '../feedback/msg-box'
import { useRootStore } from '../stores/root'
import { $tracker } from '../tracker'

type Status = 'check' | 'start' | 'success' | 'error'

/**
 * Makes a new record at each call, so the local and the online versions never share one object.
 */
const noVersions = (): PageVersions => ({ web: { md5: '', version: '' }, ide: { md5: '', version: '' } })

/** What the overlay shows. */
export const hotUpdate = reactive({
  visible: false,
  status: 'check' as Status,
  progress: 0,
  tips: {
    title: '检查更新',
    check: '检查更新中',
    start: '正在下载',
    success: '更新成功',
    error: '更新失败',
  },
})

/** The overlay lies above every other box, so it asks in one of its own. */
export const hotUpdateBox = createMsgBox()

const titles = { web: '教学系统更新', ide: 'scratch系统更新' } as const

let source: PackageSource = 'first'
let localVer = noVersions()
let onlineVer = noVersions()
/** A switch of source starts a new run; an older one has nothing more to say. */
let runs = 0

/**
 * Looked up at each use, so the module can load without the desktop. A call there throws.
 */
const folders = () => globalThis.tavomiDesktop!.capabilities.pageFolders
const isNewer = (name: keyof PageVersions) => isNewerVersion(onlineVer[name].version, localVer[name].version)

/** Replaces the page folders by newer packages of the update server. */
export const $hotUpdate = {
  async checkVersion(): Promise<boolean> {
    try {
      await readVersions()
    } catch {
      return true
    }
    const newer = isNewer('web') || isNewer('ide')
    // With nothing to download the update is over here. Otherwise the status stays as it is until
    // close() clears it.
    if (!newer) useRootStore().checkUpdateStatus = false
    return newer
  },

  async updateScratch(force = false): Promise<void> {
    const run = ++runs
    // Suppose run 1 is downloading when the source is switched: `runs` becomes 2, and run 1 then
    // moves no progress, starts no further folder, writes no versions and reports no error.
    const current = () => run === runs
    hotUpdate.visible = false
    try {
      // A forced run skips the comparison and replaces both folders, so it needs the online
      // versions alone.
      if (force) onlineVer = await folders().onlineVersions(source)
      else if (!(await this.checkVersion())) return
      Object.assign(hotUpdate, { status: 'start', visible: true })
      // One folder at a time, because both use the same title and progress.
      for (const name of ['web', 'ide'] as const)
        if (current() && (force || isNewer(name))) await updateFolder(name, current)
      if (!current()) return
      // Comes after the last folder, so a failed download never gets this far. The folders are
      // already replaced by now, so a failure to write the versions still counts as success.
      await folders()
        .writeVersions(onlineVer)
        .catch(() => {})
      hotUpdate.status = 'success'
    } catch (error) {
      if (!current()) return
      $tracker.warn({ event_id: 'upgrade', code: 1, message: String((error as Error).message) })
      Object.assign(hotUpdate, { status: 'error', visible: true })
    }
  },

  close(): void {
    hotUpdate.visible = false
    useRootStore().checkUpdateStatus = false
  },
}

async function readVersions(): Promise<void> {
  // Without a local version everything on the server is newer.
  localVer = await folders()
    .localVersions()
    .catch(() => ({ web: { md5: '', version: '0' }, ide: { md5: '', version: '0' } }))
  onlineVer = await folders().onlineVersions(source)
}

async function updateFolder(name: keyof PageVersions, current: () => boolean): Promise<void> {
  hotUpdate.progress = 0
  hotUpdate.tips.title = titles[name]
  // The spare source is not watched, as there is no further one to offer.
  const speed: SpeedWatch | undefined = source === 'spare' ? undefined : watchSpeed(50_000, offerSpare)
  try {
    await folders().update(name, { source, md5: onlineVer[name].md5 }, (received, total) => {
      if (speed) speed.received = received
      // Rounded down, so 999 of 1000 bytes show 99 and only a complete download shows 100. An
      // unknown or zero total leaves the progress as it is.
      if (current() && total) hotUpdate.progress = Math.floor((100 * received) / total)
    })
  } finally {
    // Ends the watch after a failure too, so it does not outlive its download.
    speed?.end()
  }
}

async function offerSpare(): Promise<void> {
  const msg = '检测到您的下载速度偏慢，是否切换下载源'
  const wanted = await hotUpdateBox.confirm({ title: '提示', msg }).then(
    () => true,
    () => false,
  )
  if (!wanted) return
  // Stays set for later runs as well. The new run reads the versions again, now from this source.
  source = 'spare'
  await $hotUpdate.updateScratch()
}
