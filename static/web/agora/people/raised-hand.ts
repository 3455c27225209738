import { Watched } from '../../class-window/watched'
import type { RoundTable } from './round-table/round-table'

/** Nobody forgets it there: it falls by itself. */
const longest = 10_000

/** The student wants to say something. */
export class RaisedHand extends Watched {
  /** It stays up at the round table only. */
  isUp = false
  private falling: ReturnType<typeof setTimeout> | undefined

  constructor(readonly table: RoundTable) {
    super()
    table.events.on('left', () => this.isUp && void this.lower())
  }

  /** Elsewhere than at the round table the teacher reads it too. */
  async raise(): Promise<void> {
    const { chat, steering } = this.table.above
    if (steering.atTable) {
      this.isUp = true
      clearTimeout(this.falling)
      this.falling = setTimeout(() => void this.lower(), longest)
    } else void chat.sendText('请求帮助')
    await this.tell(true)
  }

  async lower(): Promise<void> {
    clearTimeout(this.falling)
    this.isUp = false
    await this.tell(false)
  }

  private tell(isUp: boolean): Promise<void> {
    const { me, messages } = this.table.above.connection
    return messages.reply('发言', String(isUp), me.id)
  }
}
