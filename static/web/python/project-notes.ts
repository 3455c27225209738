let isLeft = false
/** Another window has the project from here on: what this one would note is not of it. */
export function leaveNotes(): void {
  isLeft = true
}

/**
 * What outlives the page of the open project. The application writes it at once, like the project's files; the browser
 * writes its own storage minutes later, and a computer that is switched off loses that.
 */
function note(name: string) {
  const store = () => {
    const found = globalThis.tavomiDesktop?.store('python')
    // An older main process has no such file, and forgets with the page what is written there.
    return found?.path ? found : undefined
  }
  return {
    // Earlier versions left it to the browser.
    read: () => (store()?.get(name) as string | undefined) ?? localStorage.getItem(name) ?? undefined,
    write(value: string): void {
      if (isLeft) return
      store()?.set(name, value)
      if (store()) localStorage.removeItem(name)
      else localStorage.setItem(name, value)
    },
    forget(): void {
      if (isLeft) return
      store()?.delete(name)
      localStorage.removeItem(name)
    },
  }
}

/** Id of the student whose project is open on this computer. */
export const projectOwner = note('pythonProjectStudent')

/** The project has changes that the service lacks. It stays on this computer, and so does this. */
export const unsavedMark = note('pythonProjectChanged')

/** What the mark says once the student has let go of those changes. They are still there when nothing else opens. */
export const letGoOf = 'let go of'

/** What the project was opened for. */
interface ProjectUse {
  /** Empty without a homework. */
  homeworkId: string
  /** It is another one than the homework's own; missing until the service has said what was handed in. */
  isOther?: boolean
  /** The ordinary work that it goes on with beside the homework, by its id. */
  work?: string
  /** The lesson's project that it began with, by its id. */
  sample?: string
}

const use = note('pythonProjectUse')
/** A class goes by it when its window comes again. Missing for a project that an earlier version has opened. */
export const projectUse = {
  read: (): Partial<ProjectUse> => JSON.parse(use.read() ?? '{}'),
  write: (value: ProjectUse) => use.write(JSON.stringify(value)),
}

/** Address of its file, as it was opened or saved on this computer last; empty without one. */
export const projectFile = note('pythonProjectFile')

/** The state of the project's folder before a program began that runs. */
export const stateBefore = note('pythonProjectBefore')
