/*
 * Shows a dialog in which the shape of a custom block is edited in a small workspace, and hands
 * the result back as a mutation element. An effect opens the declaration inside the rendered div
 * and keeps its block in a ref; the cards and the checkbox then call that block directly, so its
 * shape lives outside React. Only the warp flag is mirrored in state, because the checkbox has to
 * render it. OK reads the mutation out of the block, while every way of cancelling reports
 * nothing.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { FormattedMessage, useIntl } from 'react-intl'
import type { BlockLibrary } from '#ide/blocks/library'
import { type DeclarationBlock, openDeclaration } from '#ide/blocks/procedures/declaration-workspace'
import { Button } from '../kit/Button'
import { Button as BarButton, Body, Header, Left, Right, Title } from '../kit/HeaderBar'
import { IdeModal } from '../kit/IdeModal'
import styles from './MakeBlockModal.module.css'

interface MakeBlockModalProps {
  library: BlockLibrary
  /** The block as it is. */
  mutator: Element
  /** Gets the finished block, or nothing when the student has changed their mind. */
  onRequestClose(mutation?: Element): void
}

/** The dialog in which a student makes a block of their own: its words, its inputs, and how it runs. */
export function MakeBlockModal({ library, mutator, onRequestClose }: MakeBlockModalProps) {
  const area = useRef<HTMLDivElement>(null)
  // A new block needs no render, so a ref is enough, and a click finds the current block in it. It
  // is null until the effect has run, hence the `?.` wherever it is used.
  const declaration = useRef<DeclarationBlock>(null)
  const [warp, setWarp] = useState(false)
  // Runs after the commit, when the div behind `area` exists. Another library or mutator closes
  // the open declaration before the next one opens, and unmounting closes the last. A mutator with
  // a new identity at each render would therefore reopen the declaration each time.
  useEffect(() => {
    const { block, close } = openDeclaration(library, area.current!, mutator)
    declaration.current = block
    setWarp(block.getWarp())
    return close
  }, [library, mutator])

  // The wrapper drops the click event; were `onRequestClose` itself the handler, the event would
  // arrive as the mutation.
  const cancel = () => onRequestClose()
  const label = useIntl().formatMessage({
    id: 'gui.customProcedures.myblockModalTitle',
    defaultMessage: 'Make a Block',
  })
  return (
    <IdeModal custom contentLabel={label} onRequestClose={cancel}>
      <Header>
        <Left />
        <Body>
          <Title>制作积木</Title>
        </Body>
        <Right>
          <BarButton close onClick={cancel} />
        </Right>
      </Header>
      <div ref={area} className={styles.area} />
      <div className={styles.parts}>
        <Card
          picture={<rect x="8" y="12" width="48" height="24" rx="12" />}
          onClick={() => declaration.current?.addStringNumberExternal()}
          title={
            <FormattedMessage id="gui.customProcedures.addAnInputNumberText" defaultMessage="Add an input" />
          }
        >
          <FormattedMessage id="gui.customProcedures.numberTextType" defaultMessage="number or text" />
        </Card>
        <Card
          picture={<path d="M20 12h24l12 12-12 12H20L8 24z" />}
          onClick={() => declaration.current?.addBooleanExternal()}
          title={
            <FormattedMessage id="gui.customProcedures.addAnInputBoolean" defaultMessage="Add an input" />
          }
        >
          <FormattedMessage id="gui.customProcedures.booleanType" defaultMessage="boolean" />
        </Card>
        <Card
          picture={<path d="M20 16V12h24v4M32 12v24m-5 0h10" fill="none" strokeWidth="4" />}
          onClick={() => declaration.current?.addLabelExternal()}
          title={<FormattedMessage id="gui.customProcedures.addALabel" defaultMessage="Add a label" />}
        />
      </div>
      <footer className={styles.footer}>
        <label>
          <input
            type="checkbox"
            checked={warp}
            onChange={() => {
              // The block must be told too, because OK reads the block and not this state. Both
              // get the same value: with `warp` false, both become true.
              declaration.current?.setWarp(!warp)
              setWarp(!warp)
            }}
          />
          <FormattedMessage
            id="gui.customProcedures.runWithoutScreenRefresh"
            defaultMessage="Run without screen refresh"
          />
        </label>
        <Button onClick={() => onRequestClose(declaration.current?.mutationToDom?.())}>
          <FormattedMessage id="gui.customProcedures.ok" defaultMessage="OK" />
        </Button>
        <Button quiet onClick={cancel}>
          <FormattedMessage id="gui.customProcedures.cancel" defaultMessage="Cancel" />
        </Button>
      </footer>
    </IdeModal>
  )
}

interface CardProps {
  /**
   * Must be SVG content drawn for a space of 64 by 48, as it goes straight into the `svg` element.
   */
  picture: ReactNode
  title: ReactNode
  onClick(): void
  children?: ReactNode
}

function Card({ picture, title, onClick, children }: CardProps) {
  return (
    <button type="button" className={styles.card} onClick={onClick}>
      <svg aria-hidden width="64" height="48" viewBox="0 0 64 48">
        {picture}
      </svg>
      <strong>{title}</strong>
      <span>{children}</span>
    </button>
  )
}
