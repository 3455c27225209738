import { HistoryModal } from '../kit/HistoryModal'
import { ModalHeader } from '../kit/ModalHeader'
import { defaultString } from './default-string'
import styles from './ShareDialog.module.css'

/** The QR picture by which others find the work. */
export function ShareDialog({ shareQRImg, onRequestClose }: { shareQRImg: string; onRequestClose(): void }) {
  return (
    <HistoryModal id="project-share" contentLabel={defaultString.shareTitle} onRequestClose={onRequestClose}>
      <ModalHeader title={defaultString.shareTitle} onRequestClose={onRequestClose} />
      <div className={styles.body}>
        <img src={shareQRImg} alt="" />
        <p>{defaultString.shareDescription}</p>
      </div>
    </HistoryModal>
  )
}
