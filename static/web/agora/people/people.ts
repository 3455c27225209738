import { RaisedHand } from './raised-hand'
import { RoundTable } from './round-table/round-table'
import { Stars } from './stars'

/** The raised hand, the stars, and the round table. */
export class People {
  readonly hand: RaisedHand
  readonly stars: Stars
  readonly table: RoundTable

  constructor(above: RoundTable['above']) {
    this.stars = new Stars(above.connection, above.deviceCheck)
    this.table = new RoundTable(above)
    this.hand = new RaisedHand(this.table)
  }
}
