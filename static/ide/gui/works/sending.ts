import { nextTurn } from '#common/next-turn'

/** What is on its way to the service of the open project. */
const requests = new Set<Promise<unknown>>()

export function sends<Reply>(request: Promise<Reply>): Promise<Reply> {
  const forget = () => void requests.delete(request)
  requests.add(request)
  request.then(forget, forget)
  return request
}

/** Resolves when all of it has arrived or failed, and the editor knows; unset when nothing is on its way. */
export const sending = (): Promise<void> | undefined => (requests.size ? allSent() : undefined)

async function allSent(): Promise<void> {
  while (requests.size) {
    await Promise.allSettled(requests)
    // A work is published once it is saved.
    await nextTurn()
  }
}
