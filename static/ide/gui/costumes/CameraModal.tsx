/*
 * Takes a photo with the camera and hands it on as a new costume or backdrop. An effect starts the
 * CameraVideoManager on the canvas, and its callbacks lead the texts from the request for
 * permission through loading to a usable shutter. A snapshot in `capture` then swaps the shutter
 * for save and retake. The same save function goes to the button and to useHeld.
 */
import { useEffect, useRef, useState } from 'react'
import { FormattedMessage, useIntl } from 'react-intl'
import { bytesOf } from '#common/data-address'
import { shrinkPicture } from '../assets/shrink-picture'
import { Button } from '../kit/Button'
import { Icon } from '../kit/Icon'
import { IdeModal } from '../kit/IdeModal'
import { ModalHeader } from '../kit/ModalHeader'
import { useHeld } from '../session/use-held'
import styles from './CameraModal.module.css'
import { CameraVideoManager } from './camera-video'

interface CameraModalProps {
  isBackdrop: boolean
  /** Gets the photo as a data address. */
  onNewCostume(photo: string, mimeType: string, name: string): Promise<void>
  onClose(): void
}

/**
 * The type has to fit takeSnapshot, which encodes a PNG. Photos for the stage are handed on under
 * this name, too.
 */
const [mimeType, name] = ['image/png', 'costume1']

/** Takes a photo of the student. */
export function CameraModal({ isBackdrop, onNewCostume, onClose }: CameraModalProps) {
  const { formatMessage } = useIntl()
  const canvas = useRef<HTMLCanvasElement>(null)
  const video = useRef<CameraVideoManager>(null)
  const [access, setAccess] = useState(false)
  const [missing, setMissing] = useState(false)
  const [loaded, setLoaded] = useState(false)
  const [capture, setCapture] = useState<string | null>(null)
  // The promise of the first save. A second call, by a double click or through useHeld, finds it
  // here and waits for the same costume instead of adding another.
  const adding = useRef<Promise<void>>(undefined)

  useEffect(() => {
    const manager = new CameraVideoManager(canvas.current!)
    video.current = manager
    // A camera that is absent or refused doesn't reject here: enableVideo catches that and calls
    // onMissing. Otherwise onAccess comes first, and onLoaded once there is a picture.
    void manager.enableVideo(
      () => setAccess(true),
      () => setLoaded(true),
      () => setMissing(true),
    )
    // Without this the interval would go on drawing, and the camera would stay in use after the
    // modal is closed.
    return () => manager.disableVideo()
  }, [])

  // takeSnapshot has stopped the drawing, so clearing the state isn't enough: clearSnapshot must
  // start the interval again.
  const retake = () => {
    setCapture(null)
    video.current!.clearSnapshot()
  }
  const save = async (photo: string) => {
    adding.current ??= onNewCostume(photo, mimeType, name)
    // Closes without waiting for the costume. The photo came as an argument, so nothing is lost
    // with the component's state, and a caller can still await the end.
    onClose()
    await adding.current
  }
  useHeld(capture, {
    add: save,
    addition: async photo => ({
      list: 'costumes',
      item: { name, dataFormat: 'png' },
      data: await shrinkPicture(bytesOf(photo), mimeType, isBackdrop),
    }),
  })

  return (
    <IdeModal
      contentLabel={formatMessage({ id: 'gui.cameraModal.cameraModalTitle', defaultMessage: 'Take a Photo' })}
      onRequestClose={onClose}
    >
      <ModalHeader title="拍照" onRequestClose={onClose} />
      <div className={styles.body}>
        <div className={styles.view}>
          <p>
            {missing ? (
              <FormattedMessage
                id="gui.cameraModal.missingMsg"
                defaultMessage="Could not open the camera. Please check it"
              />
            ) : access ? (
              <FormattedMessage
                id="gui.cameraModal.loadingCameraMessage"
                defaultMessage="Loading Camera..."
              />
            ) : (
              <>
                {'↖️ \u00a0'}
                <FormattedMessage
                  id="gui.cameraModal.permissionRequest"
                  defaultMessage="We need your permission to use your camera"
                />
              </>
            )}
          </p>
          <canvas ref={canvas} />
          {capture && <div className={styles.flash} />}
        </div>
        {capture ? (
          <footer className={styles.buttons}>
            <Button onClick={() => void save(capture)}>
              <FormattedMessage id="gui.cameraModal.save" defaultMessage="Save" />
            </Button>
            <Button quiet onClick={retake}>
              <Icon name="back" size={18} />
              <FormattedMessage id="gui.cameraModal.retakePhoto" defaultMessage="Retake Photo" />
            </Button>
          </footer>
        ) : (
          <footer className={styles.buttons}>
            <button
              type="button"
              className={styles.shutter}
              disabled={!loaded}
              onClick={() => setCapture(video.current!.takeSnapshot())}
            >
              <span>
                <Icon name="camera" size={26} />
              </span>
              <Caption access={access} loaded={loaded || missing} />
            </button>
          </footer>
        )}
      </div>
    </IdeModal>
  )
}

/**
 * Looks at the furthest state first. The caller passes `loaded || missing`, so without a camera
 * the disabled shutter says "Take Photo" and doesn't promise that something is still loading.
 */
function Caption({ access, loaded }: { access: boolean; loaded: boolean }) {
  if (loaded) return <FormattedMessage id="gui.cameraModal.takePhoto" defaultMessage="Take Photo" />
  if (access) return <FormattedMessage id="gui.cameraModal.loadingCaption" defaultMessage="Loading..." />
  return <FormattedMessage id="gui.cameraModal.enableCameraCaption" defaultMessage="Enable Camera" />
}
