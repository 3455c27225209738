/*
 * Keeps the project name, a progress notice and the undo buttons in step with the VM, and passes
 * chosen files to it. Opening, adding and saving share one wrapper that shows what is going on
 * and, if it fails, why nothing came of it. The first work is loaded as soon as the bar is
 * mounted.
 */
import { useEffect, useReducer, useRef, useState } from 'react'
import { download } from '#common/download'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { Button } from '../kit/Button'
import { namedAfterFile } from '../works/named-after-file'
import styles from './PlayerPage.module.css'

/** Opens and saves works, adds sprites from files, and walks the history of what was done to sprites. */
export function FileBar({ vm }: { vm: VirtualMachine }) {
  const [name, setName] = useState('')
  const [notice, setNotice] = useState('')
  // The undo and redo buttons ask the VM while rendering, so the count itself is of no interest:
  // raising it only forces another render.
  const [, showHistory] = useReducer((count: number) => count + 1, 0)

  // Errors end here: they go to the console and the user sees the failure text, so callers need
  // not catch anything. On success the notice is emptied.
  const attempt = async (doing: string, failure: string, work: () => Promise<unknown>) => {
    setNotice(doing)
    try {
      await work()
      setNotice('')
    } catch (error) {
      console.warn(error)
      setNotice(failure)
    }
  }

  // The name listener is set before loading starts, so that the name of the first work is not
  // missed. The returned function ends the subscription to target updates.
  useEffect(() => {
    vm.setProjectNameChangeLisener(setName)
    attempt('正在载入作品', '作品打不开', () => vm.downloadProjectId(0))
    return vm.on('targetsUpdate', showHistory)
  }, [vm])

  const open = (file: File) =>
    attempt('正在载入作品', '这个文件打不开，作品没有改变', () =>
      namedAfterFile(vm, file, content => vm.loadProject(content)),
    )
  // The file is read inside the attempt, so an unreadable file gives the same notice as one that
  // the VM rejects.
  const add = (file: File) =>
    attempt('正在添加角色', '这个角色文件打不开', async () => vm.addSprite(await file.arrayBuffer()))
  const save = () =>
    attempt('正在保存', '保存失败，请再试一次', async () =>
      download(await vm.saveProjectSb3({ auto: true }), `${vm.runtime.getProjectName()}.TVMO`),
    )

  return (
    <header className={styles.files}>
      <h1>{name || '作品'}</h1>
      <output>{notice}</output>
      <FileButton label="打开" accept=".sb2,.sb3,.TVMO" onFile={open} />
      <Button quiet onClick={save}>
        保存
      </Button>
      <FileButton label="添加角色" accept=".sprite3,.sprite2" onFile={add} />
      <Button quiet disabled={!vm.hasUndoStack()} onClick={() => vm.undoSpriteOption()}>
        撤销
      </Button>
      <Button quiet disabled={!vm.hasRedoStack()} onClick={() => vm.redoSpriteOption()}>
        恢复
      </Button>
    </header>
  )
}

function FileButton({ label, accept, onFile }: { label: string; accept: string; onFile(file: File): void }) {
  const input = useRef<HTMLInputElement>(null)
  return (
    <>
      <Button quiet onClick={() => input.current!.click()}>
        {label}
      </Button>
      <input
        ref={input}
        type="file"
        hidden
        aria-label={label}
        accept={accept}
        onChange={({ target }) => {
          // Taken out before the reset, which empties the input's file list.
          const [file] = target.files ?? []
          // The same file may be chosen again.
          target.value = ''
          // A cancelled choice leaves no file.
          if (file) onFile(file)
        }}
      />
    </>
  )
}
