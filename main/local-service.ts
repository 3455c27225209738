/**
 * Whoever starts the client from its sources also runs the local service, when the settings name no other one.
 * Resolves when it answers.
 */
export async function awaitLocalService(apiOrigin: string): Promise<void> {
  const { hostname, port } = new URL(apiOrigin)
  if (!process.send || hostname !== '127.0.0.1') return
  const ready = new Promise(done => process.once('message', done))
  process.send({ localService: port })
  await ready
  process.disconnect()
}
