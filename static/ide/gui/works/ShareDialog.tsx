/*
 * Draws a modal with one picture and a text below it, and keeps no state. The frame and its header
 * get the same onRequestClose, so the caller hears of both in one place and has to take the dialog
 * away itself.
 */
import { HistoryModal } from '../kit/HistoryModal'
import { ModalHeader } from '../kit/ModalHeader'
import { publishTexts } from './publish-texts'
import styles from './ShareDialog.module.css'

/** The QR picture by which others find the work. */
export function ShareDialog({ shareQRImg, onRequestClose }: { shareQRImg: string; onRequestClose(): void }) {
  return (
    <HistoryModal id="project-share" contentLabel={publishTexts.shareTitle} onRequestClose={onRequestClose}>
      <ModalHeader title={publishTexts.shareTitle} onRequestClose={onRequestClose} />
      <div className={styles.body}>
        <img src={shareQRImg} alt="" />
        <p>{publishTexts.shareDescription}</p>
      </div>
    </HistoryModal>
  )
}
