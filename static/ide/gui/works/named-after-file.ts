import type { VirtualMachine } from '#ide/vm/virtual-machine'

/** It travels in the header of a request. */
const longestName = 100

/**
 * Opens a project from a file. Only our own files hold a name, which counts: others give the project theirs, or it would
 * be saved and published under that of the one before. When it can't be opened, that one is still there.
 */
export async function namedAfterFile(
  vm: VirtualMachine,
  file: File,
  open: (content: ArrayBuffer) => Promise<void>,
): Promise<void> {
  const content = await file.arrayBuffer()
  const before = vm.runtime.getProjectName()
  vm.showProjectName(file.name.replace(/\.[^.]*$/, '').slice(0, longestName))
  try {
    await open(content)
  } catch (error) {
    vm.showProjectName(before)
    throw error
  }
}
