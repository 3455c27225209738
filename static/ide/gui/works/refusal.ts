import { StorageError } from '#platform/storage/storage-error'

/** The service has taken the request, and says in its answer that it refuses it. */
class Refusal extends Error {}

/** The answer of the service; fails when that is a refusal. */
export function accepted<Reply extends object>(reply: Reply): Reply {
  const { code, error, message } = reply as { code?: number; error?: string; message?: string }
  if (code) throw new Refusal(error ?? message ?? `Refused with code ${code}`)
  return reply
}

/** Whether the service has refused what a save says of the work: by its answer, or by a status that the storage tells. */
export function refusesRecord(failure: unknown): boolean {
  return (
    failure instanceof Refusal ||
    // An ended login says nothing of the work.
    (failure instanceof StorageError && /status\W+4(?!01)\d\d/i.test(failure.message))
  )
}
