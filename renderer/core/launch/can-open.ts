import type { ClassKind } from './addresses'

/** Workspaces whose class pages are there. */
const built: ClassKind[] = ['scratch', 'python']

/** Whether pages may offer this workspace to the student. */
export function canOpen(kind: ClassKind): boolean {
  return built.includes(kind)
}
