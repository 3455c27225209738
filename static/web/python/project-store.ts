import { strToU8, unzipSync, zipSync } from 'fflate'
import { defineStore } from 'pinia'
import { ref } from 'vue'
import { inTurn } from '#common/in-turn'
import type { LoadRequest } from '#main/python/load-request'
import type { ProjectEntry } from '#main/python/project-folder'
import { $vloading } from '../shell/services/loading-cover'
import { $msgBox, agrees } from '../shell/services/message-box'
import { $vmessage } from '../shell/services/toast'
import { decodeText } from './decode-text'
import { newName } from './file-names'
import { report } from './log-fault'
import {
  type FileType,
  filesOf,
  fileType,
  findEntry,
  folderOf,
  nameOf,
  openingConfig,
  type ProjectConfig,
  withTabs,
} from './project-config'
import { projectName, usualName, workTitle } from './project-name'
import { leaveNotes, letGoOf, stateBefore, unsavedMark } from './project-notes'

/** A file that is open in the editor. */
export interface Tab {
  route: string
  type: FileType
  /** What the editor shows; missing until the file has been read. */
  text?: string
  /** What the file holds, as far as the page knows; missing once it has gone. */
  stored?: string
}

/** The service lacks changes of the open project. Answers whether it may make room all the same. */
export type MayGo = (pack: () => Promise<Uint8Array>) => Promise<boolean>

const firstFile = 'newFile.py'
/** What is typed is written after so many milliseconds, also while the student types on. */
const pause = 2000

function disk() {
  return globalThis.tavomiDesktop!.capabilities.pythonProject
}

/** What a student types is never without a file: one that has vanished comes back. */
async function writeText(route: string, text: string): Promise<void> {
  try {
    await disk().write(route, text)
  } catch (error) {
    if ((error as { code?: string }).code !== 'ENOENT') throw error
    await disk().create(route, 'file')
    await disk().write(route, text)
  }
}

/** The file's tab, which joins the open ones if need be; none for a file that can't be shown. */
function tabOf(route: string, open: Tab[]): Tab | undefined {
  const type = fileType(nameOf(route))
  if (type && !open.some(tab => tab.route === route)) open.push({ route, type })
  return open.find(tab => tab.route === route)
}

const mayReplace = ([first, ...others]: string[]) =>
  agrees({
    title: '导入文件',
    msg: `项目里已经有${others.length ? ` ${first} 等${others.length + 1}个同名文件` : ` ${first} `}了，导入后原来写的就找不回来了，确定替换吗？`,
    confirmButtonText: '替换',
    danger: true,
  })

/** The open project: its files, its tabs and the text that is being typed. Only the desktop client has one. */
export const usePythonProject = defineStore('pythonProject', () => {
  const entries = ref<ProjectEntry[]>([])
  const config = ref<ProjectConfig>({ projectName: '' })
  const tabs = ref<Tab[]>([])
  const shown = ref<Tab>()
  /** Route of the marked entry; new ones go beside it or into it. Undefined while there is no project. */
  const selected = ref<string>()
  /** Grows whenever the editor has to show another text than the one that is typed into it. */
  const revision = ref(0)
  /** Grows when the folder has been read anew: what is new in it is to be seen. */
  const refreshes = ref(0)
  /** Grows when another project takes the place of the open one. */
  const projects = ref(0)
  /** Another project is to take the place of this one: what is typed now would be in neither. */
  const makesWay = ref(false)

  /** Grows when the student has chosen a file, or made one: the next words belong there. */
  const chosen = ref(0)

  // A text that is written finds its file under the name that the tab has.
  const oneByOne = inTurn()

  let timer: ReturnType<typeof setTimeout> | undefined

  const isChanged = (tab: Tab) => tab.text !== tab.stored
  /** What the student has typed into since the last program began. */
  const typedInto = new Set<Tab>()

  const isUnsaved = () => ![undefined, letGoOf].includes(unsavedMark.read())
  let changes = 0
  function noteChange(): void {
    changes++
    // Not at every key: it is a file.
    if (!isUnsaved()) unsavedMark.write('1')
  }

  /** Programs that run, or are just ending. */
  let programs = 0
  async function folderState(): Promise<string | undefined> {
    const found = await disk()
      .scan()
      .catch(() => undefined)
    return found?.state
  }
  /** What programs have written is the student's work, too, and nobody else tells of it. */
  async function noteWritten(): Promise<void> {
    const before = stateBefore.read()
    if (before === undefined) return
    const state = await folderState()
    if (!state || state === before) return
    noteChange()
    stateBefore.write(state)
  }

  async function store(tab: Tab, text: string): Promise<void> {
    try {
      await writeText(tab.route, text)
      tab.stored = text
    } catch (error) {
      $vmessage.show('保存文本失败, 请刷新您的界面')
      report('保存文本失败', { path: tab.route, value: String(error) })
    }
  }

  async function storeChanges(): Promise<void> {
    clearTimeout(timer)
    timer = undefined
    for (const tab of tabs.value) if (isChanged(tab)) await store(tab, tab.text!)
  }

  /** The whole project as an archive, also with typed texts that cannot be written: the computer may be full. */
  async function pack(): Promise<Uint8Array> {
    const unwritten = tabs.value.filter(isChanged)
    const archive = await disk().pack()
    if (!unwritten.length) return archive
    const texts = unwritten.map(({ route, text }) => [`Project/${route}`, strToU8(text!)])
    return zipSync({ ...unzipSync(archive), ...Object.fromEntries(texts) })
  }

  function rememberTabs(): void {
    config.value = withTabs(config.value, tabs.value, shown.value)
    storeConfig()
  }

  function storeConfig(): void {
    disk()
      .writeConfig(config.value)
      .catch(error => report('保存项目配置失败', { info: String(error) }))
  }

  const isFolder = (route: string | undefined) =>
    route === '' || Boolean(findEntry(entries.value, route)?.children)

  async function show(tab: Tab | undefined): Promise<void> {
    if (shown.value !== tab) {
      shown.value = tab
      revision.value++
    }
    if (!tab) return
    // A marked folder stays: the next new file goes into it, too.
    if (!isFolder(selected.value)) selected.value = tab.route
    rememberTabs()
    if (tab.type === 'file') await readText(tab)
  }

  /** Shows it for the student, who goes on typing there. */
  function choose(tab: Tab | undefined): Promise<void> {
    // Not only once it has been read: the student may be elsewhere by then.
    chosen.value++
    return show(tab)
  }

  /** Takes over what the file holds now, unless the student has typed something else. */
  async function readText(tab: Tab): Promise<void> {
    if (isChanged(tab)) return
    const before = tab.text
    const bytes = await disk()
      .read(tab.route)
      .catch(() => undefined)
    if (tab.text !== before) return
    if (!bytes) return closeTabs([tab])
    const text = decodeText(bytes)
    if (text === before) return
    tab.text = text
    tab.stored = text
    if (shown.value === tab) revision.value++
  }

  /** Shows the left neighbour of the last one, whichever was shown before. */
  async function closeTabs(closed: Tab[]): Promise<void> {
    const place = tabs.value.findLastIndex(tab => closed.includes(tab))
    if (place < 0) return
    const stays = (tab: Tab) => !closed.includes(tab)
    const neighbour = tabs.value.slice(0, place).findLast(stays)
    tabs.value = tabs.value.filter(stays)
    await show(neighbour ?? tabs.value[0])
  }

  const tabsBelow = (route: string) =>
    tabs.value.filter(tab => tab.route === route || tab.route.startsWith(`${route}/`))

  function forgetTabs(): void {
    tabs.value = []
    shown.value = undefined
    selected.value = undefined
  }

  async function scan() {
    const found = await disk().scan()
    entries.value = found.entries
    return found
  }

  /** Those of the routes that a file has already: programs make some, too, and not all systems tell letter cases apart. */
  async function namesakes(routes: string[]): Promise<string[]> {
    const found = await oneByOne(scan)
    const known = new Set(filesOf(found.entries).map(({ route }) => route.toLowerCase()))
    return routes.filter(route => known.has(route.toLowerCase()))
  }

  /**
   * Reads the folder anew and opens the tabs that its settings name, and those of files that have come since.
   * @param name of a project that has no settings yet; with `everything` all its files open
   */
  async function reload(name = usualName, everything = false): Promise<void> {
    await storeChanges()
    const before = tabs.value.length ? filesOf(entries.value).map(({ route }) => route) : undefined
    const { config: stored, missing } = await scan()
    refreshes.value++
    if (missing && selected.value !== undefined) $vmessage.error('文件夹不存在，已经被删除')
    const settings = stored ?? (everything ? { projectName: name } : undefined)
    const found = openingConfig(settings, filesOf(entries.value), name)
    config.value = { ...found, projectName: workTitle(found.projectName) }
    if (!config.value.openFiles) {
      // A project without a program gets an empty one.
      await disk().create(firstFile, 'file')
      await scan()
      config.value = openingConfig(undefined, filesOf(entries.value), name)
    }
    const routes = new Set(filesOf(entries.value).map(({ route }) => route))
    const open = tabs.value.filter(tab => routes.has(tab.route) || isChanged(tab))
    let next = open.find(tab => tab === shown.value)
    for (const { relativeRoute, select } of config.value.openFiles ?? []) {
      const tab = tabOf(relativeRoute, open)
      if (tab && select) next = tab
    }
    const added = before && filesOf(entries.value).filter(({ route }) => !before.includes(route))
    for (const { route } of added ?? []) tabOf(route, open)
    const place = open.indexOf(next!)
    tabs.value = open
    await show(tabs.value[Math.max(0, place)])
    if (!isFolder(selected.value) && !shown.value) selected.value = ''
  }

  /** Puts the project that has been loaded in place of the open one. */
  async function takePlace(request: LoadRequest, mayGo: MayGo): Promise<boolean> {
    await storeChanges()
    // They write until they have ended. An older main process lacks this, and ends them when it replaces the project.
    await globalThis.tavomiDesktop!.capabilities.python.endPrograms?.()
    await noteWritten()
    if (isUnsaved() && !(await mayGo(pack))) return false
    try {
      await disk().replace()
      unsavedMark.forget()
      stateBefore.forget()
    } catch (error) {
      $vmessage.error('加载项目失败')
      report('加载项目失败', { info: String(error) })
      return false
    }
    forgetTabs()
    await reload(projectName(request), request.type === 3 || request.type === 4)
    return true
  }

  return {
    entries,
    config,
    tabs,
    shown,
    selected,
    revision,
    refreshes,
    projects,
    makesWay,
    chosen,

    /** Opens the project as it was left. */
    open: () =>
      oneByOne(async () => {
        forgetTabs()
        if (!globalThis.tavomiDesktop) return
        // The application may have ended while a program ran.
        await noteWritten()
        stateBefore.forget()
        await reload()
      }),
    refresh: () => oneByOne(() => reload()),

    /** Opens another project in place of this one, which stays when that fails. Answers whether it has opened. */
    async load(request: LoadRequest, mayGo: MayGo): Promise<boolean> {
      // What is done meanwhile would be done to the old project.
      const isFar = request.type === 4 || request.type === 5
      if (isFar) $vloading.show('文件加载中')
      try {
        if (!(await disk().load(request))) return false
      } catch (error) {
        $vmessage.error('加载python素材文件失败，请退出重试')
        report('下载素材文件出错', { info: String(error) })
        return false
      } finally {
        if (isFar) $vloading.hide()
      }
      return oneByOne(() => {
        // Ends what is being typed, too.
        projects.value++
        makesWay.value = true
        return takePlace(request, mayGo).finally(() => (makesWay.value = false))
      })
    },
    /** The whole project as an archive, with everything that has been typed, and how many changes it holds. */
    pack: () =>
      oneByOne(async () => {
        await storeChanges()
        await noteWritten()
        const held = changes
        return { archive: await pack(), changes: held }
      }),

    isUnsaved,
    noteChange,
    changeCount: () => changes,
    /** The service has it as it was after so many changes. */
    settle(count: number): void {
      if (count === changes) unsavedMark.forget()
    },
    /** The student wants nothing of what is unsaved. */
    letGo(): void {
      if (isUnsaved()) unsavedMark.write(letGoOf)
    },
    /** What was let go of is shown again, and is as dear as before. */
    takeBack(): void {
      if (unsavedMark.read() === letGoOf) unsavedMark.write('1')
    },

    typed(text: string): void {
      const tab = shown.value
      if (tab?.text === undefined) return
      if (tab.text !== text) {
        noteChange()
        typedInto.add(tab)
      }
      tab.text = text
      timer ??= setTimeout(() => oneByOne(storeChanges), pause)
    },
    /** Writes what has been typed; false when some of it could not be written. */
    save: () =>
      oneByOne(async () => {
        await storeChanges()
        return !tabs.value.some(isChanged)
      }),
    /** Another window has the project from here on: writes what has been typed, and nothing after it. */
    handOver: () =>
      new Promise<void>(done => {
        makesWay.value = true
        void oneByOne(async () => {
          await storeChanges()
          leaveNotes()
          done()
          await new Promise(() => {})
        })
      }),
    /** A program of the project is to run. */
    beginProgram: () =>
      oneByOne(async () => {
        programs++
        typedInto.clear()
        await storeChanges()
        // An earlier one may still be ending.
        await noteWritten()
        // Each run would, and count as a change of the student's. An older main process lacks this.
        await disk()
          .writeProgramsInUtf8?.()
          .catch(() => {})
        const state = await folderState()
        if (state) stateBefore.write(state)
      }),
    /** The program may have written to the file that is shown: what the student has typed since takes its place. */
    endProgram: () =>
      oneByOne(async () => {
        await storeChanges()
        await noteWritten()
        if (!--programs) stateBefore.forget()
        // The list shows what the program has written; no tabs open for it.
        await scan().catch(() => {})
        const tab = shown.value
        if (tab?.type !== 'file') return
        if (!typedInto.has(tab)) return readText(tab)
        const bytes = await disk()
          .read(tab.route)
          .catch(() => undefined)
        tab.stored = bytes && decodeText(bytes)
        await storeChanges()
      }),

    openFile: (route: string) =>
      oneByOne(async () => {
        if (!fileType(nameOf(route))) return
        await storeChanges()
        selected.value = route
        await choose(tabOf(route, tabs.value))
      }),
    /** A tab whose text can't be written stays open. */
    closeTab: (tab: Tab) =>
      oneByOne(async () => {
        await storeChanges()
        if (!isChanged(tab)) await closeTabs([tab])
      }),

    setProjectName(name: string): void {
      config.value = { ...config.value, projectName: name }
      if (tabs.value.length) storeConfig()
    },

    /** Makes an empty file or folder where the marked entry is. */
    create: (kind: 'file' | 'folder', typedName: string) =>
      oneByOne(async () => {
        noteChange()
        const marked = selected.value ?? ''
        const folder = findEntry(entries.value, marked)?.children ? marked : folderOf(marked)
        const name = newName(typedName, kind)
        const route = folder ? `${folder}/${name}` : name
        const created = await disk()
          .create(route, kind)
          .then(
            () => true,
            error => {
              const what = kind === 'file' ? '文件' : '文件夹'
              if (error.code === 'EEXIST')
                $vmessage.error(`此路径已经存在此${kind === 'file' ? '文件名' : '文件夹'}，请重新名`)
              else $msgBox.alert({ title: '程序异常', msg: `未知原因导致添加${what}失败！` })
              return false
            },
          )
        await reload()
        // Programs may have made others meanwhile.
        const tab = created && tabs.value.find(tab => tab.route === route)
        if (tab) await choose(tab)
      }),

    /** Tabs follow their files to the new name. */
    rename: (route: string, name: string) =>
      oneByOne(async () => {
        await storeChanges()
        noteChange()
        const folder = folderOf(route)
        const target = folder ? `${folder}/${name}` : name
        try {
          await disk().rename(route, target)
        } catch (error) {
          const taken = (error as { code?: string }).code === 'EEXIST'
          $vmessage.error(taken ? '此路径已经存在此文件名，请重新名' : '重命名失败')
          if (!taken) report('重命名失败', { info: String(error) })
          return
        }
        for (const tab of tabsBelow(route)) tab.route = target + tab.route.slice(route.length)
        selected.value = target
        if (tabs.value.length) rememberTabs()
        await scan()
      }),

    remove: (route: string) =>
      oneByOne(async () => {
        await storeChanges()
        noteChange()
        try {
          await disk().remove(route)
          await closeTabs(tabsBelow(route))
          selected.value = shown.value?.route ?? ''
        } catch (error) {
          $vmessage.error('删除文件失败')
          report('删除文件失败', { info: String(error) })
        }
        await scan()
      }),

    /** What would take the place of a file of the student's comes only if the student says so. */
    async importFiles(folder: string, files: { route: string; bytes: Uint8Array }[]): Promise<void> {
      const { value: own } = projects
      const taken = await namesakes(files.map(({ route }) => (folder ? `${folder}/${route}` : route)))
      if (taken.length && !(await mayReplace(taken))) return
      await oneByOne(async () => {
        // Another project has come while the question stood there.
        if (projects.value !== own) return
        await storeChanges()
        noteChange()
        await disk()
          .importFiles(folder, files)
          .catch(() => $vmessage.error('文件有重名，导入失败'))
        await reload()
      })
    },

    /** The bytes of a file, with everything that has been typed into it. */
    read: (route: string) =>
      oneByOne(async () => {
        await storeChanges()
        return disk().read(route)
      }),
  }
})
