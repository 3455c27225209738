import { Watched } from '../../class-window/watched'
import type { RoundTable } from './round-table/round-table'

/** The student wants to say something. */
export class RaisedHand extends Watched {
  /** It stays up at the round table only. */
  isUp = false

  constructor(readonly table: RoundTable) {
    super()
    table.events.on('left', () => this.isUp && void this.lower())
  }

  /** Elsewhere than at the round table the teacher reads it too. */
  async raise(): Promise<void> {
    const { chat, media } = this.table.above
    if (media.atTable) this.isUp = true
    else void chat.sendText('请求帮助')
    await this.tell(true)
  }

  async lower(): Promise<void> {
    this.isUp = false
    await this.tell(false)
  }

  private tell(isUp: boolean): Promise<void> {
    const { me, messages } = this.table.above.connection
    return messages.reply('发言', String(isUp), me.id)
  }
}
