/*
 * Draws a ranking with the student's own entry on top and the others below in the order given. The
 * card is laid out in the stage's default measures and then scaled to its present size, so its
 * styles need no other sizes. Missing fields, or a missing own entry, are filled in for each place
 * when it is drawn.
 */
import type { RankingEntry } from '#ide/vm/runtime-events'
import type { StageDimensions } from '../store/stage-dimensions'
import defaultAvatar from './pictures/avatar.svg'
import first from './pictures/medal-1.svg'
import second from './pictures/medal-2.svg'
import third from './pictures/medal-3.svg'
import title from './pictures/ranking-title.svg'
import styles from './RankingList.module.css'

interface RankingListProps {
  /** The student's own place comes first. */
  data: readonly RankingEntry[]
  stageSize: StageDimensions
}

/** The best scores of a program's players, over the whole stage and in its measures. */
export function RankingList({ data: [own, ...others], stageSize }: RankingListProps) {
  // Width and height are scaled apart: 480 of 960 and 360 of 720 both give 0.5.
  const { width, height, widthDefault, heightDefault } = stageSize
  return (
    <section
      className={styles.scaler}
      style={{
        width: widthDefault,
        height: heightDefault,
        transform: `scale(${width / widthDefault}, ${height / heightDefault})`,
      }}
    >
      <div className={styles.card}>
        <header>
          <img src={title} alt="排行榜" width="144" height="43" />
        </header>
        <div className={styles.own}>
          <Place entry={own} />
        </div>
        <ol className={styles.others}>
          {others.map(entry => (
            <li key={entry.user_id}>
              <Place entry={entry} />
            </li>
          ))}
        </ol>
      </div>
    </section>
  )
}

/**
 * Ranks that aren't listed here find no picture and are shown as numbers.
 */
const medals: Record<number, string> = { 1: first, 2: second, 3: third }

/** Whoever has no place yet is the last one. */
function Place({ entry }: { entry: RankingEntry | undefined }) {
  // With an empty list the own entry is undefined, and each field then takes its default.
  const { rank, user_img, user_name, user_value } = entry ?? {}
  // A rank of 0 counts as missing too and becomes 99. The medal depends on the rank alone, so the
  // student's own place can have one as well.
  const place = rank || 99
  const medal = medals[place]
  return (
    <>
      <span className={styles.rank}>{medal ? <img src={medal} alt={`第${place}名`} /> : place}</span>
      <img className={styles.avatar} src={user_img || defaultAvatar} alt="" />
      <span className={styles.name}>{user_name || '用户名'}</span>
      <span className={styles.score}>{user_value || 0}</span>
    </>
  )
}
