/*
 * Renders a modal form that collects a name and a scope and passes both to `onOk`. The two values
 * live in the state of the prompt; the radio buttons hold none and get the chosen scope and its
 * setter as props. Submitting hands over the text just as typed, even when it is empty. Nothing
 * here hides the dialog, so the parent has to stop rendering it after `onOk` or `onCancel`.
 */
import { useState } from 'react'
import { FormattedMessage } from 'react-intl'
import type { VariableScope } from '#ide/blocks/hooks'
import { Button } from '../kit/Button'
import { IdeModal } from '../kit/IdeModal'
import { ModalHeader } from '../kit/ModalHeader'
import styles from './VariablePrompt.module.css'

interface VariablePromptProps {
  title: string
  label: string
  placeholder: string
  /** Offers who shall see the variable. */
  showMoreOptions: boolean
  /**
   * Matters only along with `showMoreOptions`: on the stage a variable outside the cloud has no
   * scope to choose, so a note takes the place of the radio buttons.
   */
  isStage: boolean
  /**
   * Brings the radio buttons back even on the stage, with other words for the two scopes.
   */
  isCloud: boolean
  onOk(name: string, scope: VariableScope): void
  onCancel(): void
}

/** Asks for the name of a variable, list or message. */
export function VariablePrompt(props: VariablePromptProps) {
  const { title, label, placeholder, showMoreOptions, isStage, isCloud, onOk, onCancel } = props
  const [inputValue, setInputValue] = useState('')
  // Stays 'global' wherever no choice is shown, so `onOk` gets a scope in those cases too.
  const [optionSelection, setOptionSelection] = useState<VariableScope>('global')
  const scopes = { isCloud, chosen: optionSelection, choose: setOptionSelection }
  return (
    <IdeModal contentLabel={title} onRequestClose={onCancel}>
      <ModalHeader title={title} onRequestClose={onCancel} />
      <form
        className={styles.form}
        onSubmit={event => {
          // Without this the browser would send the form and load the page anew. Listening to
          // submit also lets Enter in the text box do the same as OK.
          event.preventDefault()
          onOk(inputValue, optionSelection)
        }}
      >
        <label className={styles.name}>
          {label}
          <input
            type="text"
            value={inputValue}
            placeholder={placeholder}
            onChange={event => setInputValue(event.target.value)}
          />
        </label>
        {showMoreOptions &&
          (isStage && !isCloud ? (
            <p className={styles.note}>
              <FormattedMessage
                id="gui.gui.variablePromptAllSpritesMessage"
                defaultMessage="This variable will be available to all sprites."
              />
            </p>
          ) : (
            <Scopes {...scopes} />
          ))}
        <footer className={styles.buttons}>
          <Button type="submit">
            <FormattedMessage id="gui.prompt.ok" defaultMessage="OK" />
          </Button>
          <Button quiet onClick={onCancel}>
            <FormattedMessage id="gui.prompt.cancel" defaultMessage="Cancel" />
          </Button>
        </footer>
      </form>
    </IdeModal>
  )
}

interface ScopesProps {
  isCloud: boolean
  chosen: VariableScope
  choose(scope: VariableScope): void
}

/**
 * Each label is picked from `texts` by its scope, so a further scope needs an entry there as well
 * as in the list below.
 */
function Scopes({ isCloud, chosen, choose }: ScopesProps) {
  const texts = {
    global: isCloud ? (
      '所有用户共用'
    ) : (
      <FormattedMessage id="gui.gui.variableScopeOptionAllSprites" defaultMessage="For all sprites" />
    ),
    local: isCloud ? (
      '当前用户私有'
    ) : (
      <FormattedMessage id="gui.gui.variableScopeOptionSpriteOnly" defaultMessage="For this sprite only" />
    ),
  }
  return (
    <div className={styles.scopes}>
      {(['global', 'local'] as const).map(scope => (
        <label key={scope}>
          <input
            className={styles.scope}
            type="radio"
            name="variableScopeOption"
            value={scope}
            checked={scope === chosen}
            onChange={() => choose(scope)}
          />
          {texts[scope]}
        </label>
      ))}
    </div>
  )
}
