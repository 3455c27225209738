/** The open work, as far as a page needs to know it that is about to go. */
export interface SentWork {
  /** What the student has sent is still on its way: resolves however that ends. An older editor does not tell. */
  readonly sending?: Promise<unknown>
  readonly openProject?: { unsaved: boolean }
}

/** So many milliseconds the student waits for what may never arrive. */
const patience = 15_000

/** Waits for what was on its way when the student wanted to go. Answers whether the service has it. */
export async function arrives(sending: SentWork['sending'], work: SentWork): Promise<boolean> {
  if (!sending) return true
  const late = new Promise<'late'>(done => setTimeout(done, patience, 'late'))
  return (await Promise.race([sending, late])) !== 'late' && !work.openProject?.unsaved
}

/** The same, and saves only what the service has not got then: a homework that was handed in would get a copy. */
export async function saveRest(
  sending: SentWork['sending'],
  work: SentWork,
  save: () => Promise<unknown>,
): Promise<void> {
  await sending
  if (!sending || work.openProject?.unsaved) await save()
}
