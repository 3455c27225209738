/*
 * Explains in a modal that the stage cannot be drawn, and calls onBack when the modal is closed.
 * isQApp chooses the heading and the description, while the accessible label is the same for both.
 * The two links take their targets from the settings and open in a new tab.
 */
import { FormattedMessage, useIntl } from 'react-intl'
import { isQApp } from '../kit/device'
import { Icon } from '../kit/Icon'
import { IdeModal } from '../kit/IdeModal'
import { ideSettings } from '../start/settings'
import styles from './WebGlModal.module.css'

/** The browser cannot draw the stage. */
export function WebGlModal({ onBack }: { onBack(): void }) {
  // Kept as a descriptor because it is used in two ways: formatted to a plain string for
  // contentLabel, and spread into a FormattedMessage as the heading.
  const label = { id: 'gui.webglModal.label', defaultMessage: 'WebGL异常了' }
  // Ids are looked up letter for letter, so a catalogue needs "labe2" in just this spelling;
  // otherwise the default text appears.
  const heading = isQApp ? { id: 'gui.webglModal.labe2', defaultMessage: '系统资源不足' } : label
  return (
    <IdeModal contentLabel={useIntl().formatMessage(label)} onRequestClose={onBack}>
      <div className={styles.body}>
        <Picture />
        <h2>
          <FormattedMessage {...heading} />
        </h2>
        <p>
          <FormattedMessage
            id={isQApp ? 'gui.webglModal.description2' : 'gui.webglModal.description'}
            defaultMessage="Unfortunately it looks like your browser or computer {webGlLink}. This technology is needed for tavomiyou to run."
            values={{
              webGlLink: (
                <a href={ideSettings.webGlArticle} target="_blank" rel="noreferrer">
                  <FormattedMessage id="gui.webglModal.webgllink" defaultMessage="does not support WebGL" />
                </a>
              ),
            }}
          />
        </p>
        <a className={styles.download} href={ideSettings.browserDownload} target="_blank" rel="noreferrer">
          下载Chrome浏览器试试 <Icon name="download" size={18} />
        </a>
      </div>
    </IdeModal>
  )
}

/** A sleepy screen. */
function Picture() {
  // Hidden from screen readers, since the heading beside it already says what is wrong. The
  // viewBox equals the size, so one unit is one pixel.
  return (
    <svg aria-hidden width="180" height="130" viewBox="0 0 180 130">
      <ellipse cx="90" cy="120" rx="70" ry="7" fill="#e0e5f4" />
      <path d="M78 92h24l5 24H73z" fill="#c3cdec" />
      <rect x="25" y="12" width="130" height="84" rx="14" fill="#4c7dff" />
      <rect x="35" y="22" width="110" height="64" rx="8" fill="#e8eeff" />
      <path
        d="M62 50q7 6 14 0M104 50q7 6 14 0M82 66q8-6 16 0"
        fill="none"
        stroke="#3a3f5c"
        strokeWidth="4"
        strokeLinecap="round"
      />
      <path d="M128 8h12l-12 12h12M146 0h8l-8 8h8" fill="none" stroke="#ffd34e" strokeWidth="3.5" />
    </svg>
  )
}
