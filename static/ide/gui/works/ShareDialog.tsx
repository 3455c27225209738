import { HistoryModal } from '../kit/HistoryModal'
import { ModalHeader } from '../kit/ModalHeader'
import { dialogTexts } from './dialog-texts'
import styles from './ShareDialog.module.css'

/** The QR picture by which others find the work. */
export function ShareDialog({ shareQRImg, onRequestClose }: { shareQRImg: string; onRequestClose(): void }) {
  return (
    <HistoryModal id="project-share" contentLabel={dialogTexts.shareTitle} onRequestClose={onRequestClose}>
      <ModalHeader title={dialogTexts.shareTitle} onRequestClose={onRequestClose} />
      <div className={styles.body}>
        <img src={shareQRImg} alt="" />
        <p>{dialogTexts.shareDescription}</p>
      </div>
    </HistoryModal>
  )
}
