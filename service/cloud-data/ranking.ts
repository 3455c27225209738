import type { RecordFields } from '../core/shared-records'
import type { CloudValues } from './values'

/** A ranking as a page shows it: the student's own entry first, then the others from the first place on. */
export function rankingFor(
  student: string,
  places: ReturnType<CloudValues['ranking']>,
  fields: RecordFields,
): object[] {
  const entries = places.map(({ student: user_id, value }, index) => {
    const { name, nickname, avatar_url } = fields.of('classmate', { id: Number(user_id) }) as {
      name?: string
      nickname?: string
      avatar_url?: string
    }
    const user_name = nickname || name || '同学'
    return { rank: index + 1, user_id, user_name, user_img: avatar_url ?? '', user_value: value }
  })
  const isOwn = ({ user_id }: { user_id: string }) => user_id === student
  return [...entries.filter(isOwn), ...entries.filter(entry => !isOwn(entry))]
}
