/*
 * Shows how many stars were won and plays a sound as it appears. Closing the modal and pressing
 * the button both end in onConfirm, so the caller gets the same answer either way and takes the
 * dialog away itself.
 */
import { useEffect } from 'react'
import { playSingleAudio } from '#common/sounds'
import mascot from '#common/ui/mascot.svg'
import { Button } from '../kit/Button'
import { IdeModal } from '../kit/IdeModal'
import praise from './pictures/praise.svg'
import rewardSound from './reward.mp3'
import styles from './StarRewardDialog.module.css'

interface StarRewardDialogProps {
  starCount?: number
  title?: string
  onConfirm(): void
}

/** The stars that a homework has brought. */
export function StarRewardDialog({ starCount = 1, title = '星星奖励', onConfirm }: StarRewardDialogProps) {
  // The empty list ties the sound to the mount: a starCount that changes while the dialog is open
  // stays silent.
  useEffect(() => {
    // A browser may refuse to play; the stars are there all the same.
    playSingleAudio(rewardSound).catch(() => {})
  }, [])
  return (
    <IdeModal contentLabel={title} onRequestClose={onConfirm}>
      <div className={styles.body}>
        <img src={praise} alt="你真棒" />
        <p className={styles.count}>
          <img src={mascot} alt="" />
          <span>+</span>
          <strong>{starCount}</strong>
        </p>
        <p>
          作业通过之后还会获
          <br />
          得额外米优星奖励哦!
        </p>
        <Button onClick={onConfirm}>收下星星</Button>
      </div>
    </IdeModal>
  )
}
