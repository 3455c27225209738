import { Watched } from '../../class-window/watched'
import { RoundTable } from './round-table/round-table'
import { Stars } from './stars'

/** The stars, the raised hand, and the round table. */
export class People extends Watched {
  readonly stars: Stars
  readonly table: RoundTable
  handIsUp = false

  constructor(readonly above: RoundTable['above']) {
    super()
    this.stars = new Stars(above.connection, above.deviceTest)
    this.table = new RoundTable(above)
    this.table.events.on('left', () => this.handIsUp && void this.lowerHand())
  }

  /** The student wants to say something. Elsewhere than at the round table the teacher reads it too. */
  async raiseHand(): Promise<void> {
    const { chat, media } = this.above
    if (media.atTable) this.handIsUp = true
    else void chat.sendText('请求帮助')
    await this.tellHand(true)
  }

  async lowerHand(): Promise<void> {
    this.handIsUp = false
    await this.tellHand(false)
  }

  private tellHand(isUp: boolean): Promise<void> {
    const { me, messages } = this.above.connection
    return messages.reply('发言', String(isUp), me.id)
  }
}
