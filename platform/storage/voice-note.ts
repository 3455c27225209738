import { type FormGrant, postForm } from './post-form'

/** Business id of recordings, by which the service knows where they go. */
const recordings = 1007

/** Stores a spoken note and answers its address; without a note there is none, and the storage is not asked. */
export async function storeVoiceNote(
  askGrant: (kind: { bz_id: number }) => Promise<{ data: FormGrant }>,
  note: Blob | undefined,
): Promise<string> {
  if (!note) return ''
  const { data } = await askGrant({ bz_id: recordings })
  const { address } = await postForm(data, note, { ending: '.mp3' })
  return address
}
