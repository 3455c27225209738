/** Whether version `a` is newer than `b`; of two that are equal as far as they go, the longer one is. */
export function isNewerVersion(a: string, b: string): boolean {
  if (!a || !b) return false
  const [left, right] = [a, b].map(version => version.split('.').map(Number)) as [number[], number[]]
  const differing = left.findIndex((part, index) => index < right.length && part !== right[index])
  return differing < 0 ? left.length > right.length : left[differing]! > right[differing]!
}
