import { type ComponentProps, useId, useState } from 'react'
import { Button } from '../kit/Button'
import { HistoryModal } from '../kit/HistoryModal'
import { Icon } from '../kit/Icon'
import { ModalHeader } from '../kit/ModalHeader'
import type { Sample } from '../store/project'
import styles from './PublishDialog.module.css'
import { publishTexts } from './publish-texts'
import type { WorkTexts } from './save-records'

interface PublishDialogProps {
  projectName: string
  sample: Sample | null
  /** The student closes it, and is to find these texts again. */
  onRequestClose(texts: Omit<WorkTexts, 'name'>): void
  /** Another project takes it away. */
  onDismiss(): void
  onPublishProject(name: string, description: string, guide: string): void
}

const nameLength = 30
const textLength = 120

/** What the student tells others about the work. */
export function PublishDialog(props: PublishDialogProps) {
  const { projectName, sample, onDismiss, onPublishProject } = props
  // What the service knows of the work may come while the dialog is open.
  const [name = projectName, setName] = useState<string>()
  const [description = sample?.description ?? '', setDescription] = useState<string>()
  const [guide = sample?.operation_guide ?? '', setGuide] = useState<string>()
  // A project without a name may be published as it is, but a name cannot be taken away.
  const [publishDisabled, setPublishDisabled] = useState(false)
  const close = () => props.onRequestClose({ description, operation_guide: guide })
  const publish = () =>
    onPublishProject(name, description || publishTexts.pubDefDescription, guide || publishTexts.pubDefOption)
  return (
    <HistoryModal
      id="project-publish"
      fixed
      contentLabel={publishTexts.publishTitle}
      onRequestClose={close}
      onDismiss={onDismiss}
    >
      <ModalHeader title={publishTexts.publishTitle} onRequestClose={close} />
      <div className={styles.form}>
        <label className={styles.name}>
          <Icon name="star" />
          {publishTexts.pubName}
          <input
            value={name}
            placeholder={publishTexts.pubNameHolder}
            {...limited(nameLength, text => {
              setName(text)
              setPublishDisabled(text === '')
            })}
          />
        </label>
        <LongText
          label={publishTexts.pubProjectDes}
          placeholder={publishTexts.pubDescriptionHolder}
          value={description}
          {...limited(textLength, setDescription)}
        />
        <LongText
          label={publishTexts.pubProjectOpt}
          placeholder={publishTexts.pubOptionHolder}
          value={guide}
          disabled={sample?.classWork}
          {...limited(textLength, setGuide)}
        />
        <Button disabled={publishDisabled} onClick={publish}>
          {publishTexts.publishBtn}
        </Button>
      </div>
    </HistoryModal>
  )
}

function LongText({ label, ...area }: ComponentProps<'textarea'> & { label: string; value: string }) {
  const id = useId()
  return (
    <div className={styles.long}>
      <label htmlFor={id}>{label}</label>
      <textarea id={id} {...area} />
      <small>
        {area.value.length}/{textLength}
      </small>
    </div>
  )
}

type Field = HTMLInputElement | HTMLTextAreaElement

/** Takes no more than fits. While the Chinese input method makes a word of letters, the text may be longer. */
function limited(length: number, set: (text: string) => void) {
  const cut = ({ currentTarget }: { currentTarget: Field }) => set(firstUnits(currentTarget.value, length))
  return {
    maxLength: length,
    onChange(event: { currentTarget: Field; nativeEvent: Event }) {
      if ((event.nativeEvent as InputEvent).isComposing) set(event.currentTarget.value)
      else cut(event)
    },
    onCompositionEnd: cut,
  }
}

/** The start of a text, without the half of an emoji that a cut may leave. */
export function firstUnits(text: string, length: number): string {
  return text.length > length ? text.slice(0, length).replace(/\p{Surrogate}$/u, '') : text
}
