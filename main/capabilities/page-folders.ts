/*
 * Lets a page compare the versions of its folders on disk with those online, and swap a folder for
 * a newer package. `update` tries a package already on disk before it downloads one, and hands
 * either to `replaceFolder` with the same `md5`. It does not touch the version file itself, so the
 * new list has to be stored through `writeVersions`. Updates of one loaded page share `running`,
 * by which the latest ends the one before.
 */
import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { deployment } from '#common/deployment'
import { writeWhole } from '#platform/disk/held-files'
import type { PageContext } from '#platform/shell/page-context'
import {
  pageFolders as folders,
  type PageFolder,
  packagePath,
  replaceFolder,
  savePackage,
} from '../page-folders/replace'
import { staticFolder } from '../static-folder'
import { installation } from '../update/updates-folder'

export interface FolderVersion {
  md5: string
  version: string
}

export type PageVersions = Record<PageFolder, FolderVersion>

export type PackageSource = 'first' | 'spare'

const versionFile = join(staticFolder, 'version.json')

/** Reads and replaces the page folders of an installation; which package comes from where is settled here. */
export function pageFolders(page: PageContext) {
  function address(source: PackageSource, file: string): string {
    const { packages, sparePackages } = deployment()
    // The time makes the address a new one, so that no cache answers with an older file.
    return `${source === 'spare' ? sparePackages : packages}/updatePackets/${file}?v=${Date.now()}`
  }

  /** A new update takes the place of the one that runs, such as a slow one from the other source. */
  let running: AbortController | undefined

  return {
    async localVersions(): Promise<PageVersions> {
      return JSON.parse(await readFile(versionFile, 'utf8'))
    },

    async onlineVersions(source: PackageSource): Promise<PageVersions> {
      const reply = await fetch(address(source, 'version.json'), { signal: page.signal })
      if (!reply.ok) throw new Error(`no online versions: ${reply.status}`)
      return (await reply.json()) as PageVersions
    },

    /** Loads the package and puts it in the folder's place; one left by an earlier run is tried first. */
    async update(
      name: PageFolder,
      { source, md5 }: { source: PackageSource; md5: string },
      onProgress: (received: number, total: number) => void,
    ): Promise<void> {
      // Types do not bind a page at run time, so the name is looked up in the list before it
      // becomes part of a path and an address.
      if (!installation || !folders.includes(name)) throw new Error('这不是安装的软件，不能更新')
      // Ends the earlier update's download; a replacement already under way is given no signal and
      // runs on.
      running?.abort()
      running = new AbortController()
      const signal = AbortSignal.any([page.signal, running.signal])
      const file = packagePath(staticFolder, name)
      if (existsSync(file)) {
        // A failure of any kind only leads on to the download below.
        const done = await replaceFolder(staticFolder, name, file, md5).then(
          () => true,
          () => false,
        )
        if (done) return
      }
      const reply = await fetch(address(source, `${name}.zip`), { signal })
      if (!reply.ok || !reply.body) throw new Error('下载失败')
      // Without this header `Number(null)` makes the total 0, and the page hears, say, 4096 of 0.
      const total = Number(reply.headers.get('content-length'))
      const chunks: Uint8Array[] = []
      let received = 0
      for await (const chunk of reply.body as unknown as AsyncIterable<Uint8Array>) {
        chunks.push(chunk)
        received += chunk.length
        onProgress(received, total)
      }
      await replaceFolder(
        staticFolder,
        name,
        await savePackage(staticFolder, name, Buffer.concat(chunks)),
        md5,
      )
    },

    writeVersions(versions: PageVersions): Promise<void> {
      return writeWhole(versionFile, JSON.stringify(versions))
    },
  }
}
