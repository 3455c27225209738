import { deployment } from '#common/deployment'

/** Whether the school takes this login token. Without an answer it counts as unknown: nobody is signed out for it. */
export async function knowsToken(token: string): Promise<boolean> {
  const address = `${deployment().apiOrigin}/v1/scratch-server/student/users:profile`
  // The first window waits for this: with another student's page, what the child makes would go to that account.
  const signal = AbortSignal.timeout(20_000)
  const profile = await fetch(address, { headers: { token }, signal })
    .then(reply => (reply.ok ? reply.json() : undefined))
    .catch(() => undefined)
  return Boolean(profile?.user?.id)
}
