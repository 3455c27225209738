/** What a window remembers when its page is loaded anew. */
interface WindowMemory {
  /** Address of the project that it was opened with, once it has been loaded. */
  address?: string
  homeworkId?: string
  /** The work that handing in the homework has made. */
  projectId?: string
}

const key = 'pythonWindow'

export function recallWindow(): WindowMemory {
  return JSON.parse(sessionStorage.getItem(key) ?? '{}')
}

export function rememberWindow(fields: WindowMemory): void {
  sessionStorage.setItem(key, JSON.stringify({ ...recallWindow(), ...fields }))
}
