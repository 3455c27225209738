/*
 * Offers what brings in another project or puts the open one away. Entries that replace the
 * project go through `replaces`, which bars them in homework, closes the menu and stops the
 * scripts. A new project or a chosen file then waits for the student's consent in `replace`; the
 * works center just opens. A hidden file input, absent on the iPad, does the choosing.
 */
import { type ChangeEvent, useRef } from 'react'
import { FormattedMessage } from 'react-intl'
import { MenuItem, MenuSection } from '../kit/DropdownMenu'
import { isIpad } from '../kit/device'
import { useSession } from '../session/use-session'
import { closeFileMenu, openFileMenu } from '../store/menus'
import { useGui } from '../store/store'
import { BarMenu } from './BarMenu'
import { inItsPlace, newProject, replaceQuestion } from './open-project'
import { openProjectFile, saveProjectFile } from './project-file'
import type { ShowResult } from './save-work'
import type { Ask } from './use-question'

/** An entry that not every editor has, with its text in the message catalogue. */
interface FileEntry {
  /**
   * `id` and `defaultMessage` are handed to `FormattedMessage` as they are, so their names must
   * stay its prop names.
   */
  id: string
  defaultMessage: string
  run(): void
}

interface FileMenuProps {
  ask: Ask
  showResult: ShowResult
  openWorksCenter(): void
  saveToCenter: FileEntry
  /**
   * Without `reset` or `driver` the menu simply lacks that entry.
   */
  reset?: FileEntry
  driver?: FileEntry
}

export function FileMenu({ ask, showResult, openWorksCenter, saveToCenter, reset, driver }: FileMenuProps) {
  const session = useSession()
  const { store, stopAll, product } = session
  const isOpen = useGui(gui => gui.menus.fileMenu)
  // A homework is done in the project that it came with.
  const isHomework = useGui(gui => gui.mode.isHomeworkMode)
  // Null on the iPad, where the input is not drawn; the entry that clicks it is left out under the
  // same condition.
  const chooser = useRef<HTMLInputElement>(null)
  const close = () => void store.dispatch(closeFileMenu())

  /** Takes the open project's place. */
  const replaces = (action: () => void) => () => {
    // The entries are disabled in homework too; this holds even if a click gets through.
    if (isHomework) return
    close()
    stopAll()
    action()
  }
  // `open` is only a recipe until the student confirms, so a refusal leaves the project untouched.
  const replace = (open: () => Promise<void>) =>
    ask({ message: replaceQuestion, onConfirm: () => void inItsPlace(session, open) })
  // `run` is taken out first, so that only the text's own props reach `FormattedMessage`.
  const entry = ({ run, ...text }: FileEntry) => (
    <MenuItem
      onClick={() => {
        close()
        run()
      }}
    >
      <FormattedMessage {...text} />
    </MenuItem>
  )
  const chooseFile = ({ currentTarget }: ChangeEvent<HTMLInputElement>) => {
    // Must be read before the value is cleared, since clearing empties the input's list of files.
    // The `File` itself stays usable.
    const file = currentTarget.files?.[0]
    // So that the same file can be chosen again.
    currentTarget.value = ''
    // An empty choice asks nothing and changes nothing.
    if (!file) return
    // The scripts were stopped before the chooser opened, but they can have been started again by
    // the time a file arrives.
    stopAll()
    replace(() => openProjectFile(session, file, showResult))
  }

  return (
    <>
      <BarMenu
        title={<FormattedMessage id="gui.menuBar.file" defaultMessage="File" />}
        isOpen={isOpen}
        onOpen={() => store.dispatch(openFileMenu())}
        onClose={close}
      >
        <MenuItem
          disable={isHomework}
          onClick={replaces(() => replace(() => newProject(session, showResult)))}
        >
          <FormattedMessage id="gui.menuBar.new" defaultMessage="新建" />
        </MenuItem>
        {reset && entry(reset)}
        <MenuSection>
          <MenuItem disable={isHomework} onClick={replaces(openWorksCenter)}>
            <FormattedMessage id="gui.menuBar.loadFromCenter" defaultMessage="从作品中心载入" />
          </MenuItem>
          {entry(saveToCenter)}
        </MenuSection>
        {!isIpad && (
          <MenuSection>
            <MenuItem disable={isHomework} onClick={replaces(() => chooser.current!.click())}>
              <FormattedMessage id="gui.menuBar.uploadFromComputer" defaultMessage="从电脑中上传" />
            </MenuItem>
            <MenuItem
              onClick={() => {
                // Saving replaces nothing, so it needs no question and is open to homework too.
                close()
                void saveProjectFile(session, showResult)
              }}
            >
              <FormattedMessage id="gui.menuBar.downloadToComputer" defaultMessage="保存到电脑" />
            </MenuItem>
          </MenuSection>
        )}
        {driver && <MenuSection>{entry(driver)}</MenuSection>}
      </BarMenu>
      {!isIpad && (
        <input
          ref={chooser}
          type="file"
          hidden
          accept={product.works.openedEndings.join()}
          onChange={chooseFile}
        />
      )}
    </>
  )
}
