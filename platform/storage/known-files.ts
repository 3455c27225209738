/** The files of works that this window has opened or sent. By them it sees that a work was saved elsewhere since. */

const key = 'knownFiles'
const limit = 100

/** A file has one name at every host, whatever its address asks for besides. */
export const fileNameIn = (address = '') => address.split(/[?#]/)[0]!.split('/').at(-1)!

/** Editors name their files by the time and a number. A service that gives them other names tells nothing by those. */
const isEditors = (name: string) => /^\d{14,19}\.\w+$/.test(name)

export const knownFiles = (): string[] => JSON.parse(sessionStorage.getItem(key) ?? '[]')

/** Also before a file is sent: the page may be loaded anew, and never hear that it has arrived. */
export function knowFile(...addresses: string[]): void {
  const names = addresses.map(fileNameIn)
  const others = knownFiles().filter(name => !names.includes(name))
  sessionStorage.setItem(key, JSON.stringify([...others, ...names].slice(-limit)))
}

/**
 * Whether the file that the service has of a work comes from another window or computer.
 * @param files what else was known to whoever had the work open
 */
export function isFromElsewhere(address?: string | null, files: readonly string[] = []): boolean {
  const name = fileNameIn(address ?? '')
  return isEditors(name) && ![...knownFiles(), ...files].includes(name)
}
