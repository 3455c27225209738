/*
 * Edits the project's name, which lives in the VM's runtime where React cannot see it change. A
 * counter is therefore raised to draw it anew, both after a submit and when the VM reports another
 * name.
 */
import { useEffect, useReducer } from 'react'
import { BufferedField } from '../kit/BufferedField'
import { Icon } from '../kit/Icon'
import { useSession } from '../session/use-session'
import styles from './ProjectName.module.css'

export function ProjectName() {
  const { vm } = useSession()
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  // Whatever this call returns becomes the effect's cleanup.
  useEffect(() => vm.setProjectNameChangeLisener(redraw), [])
  return (
    <label className={styles.name}>
      <BufferedField
        kind="text"
        placeholder="项目名称"
        // It travels in the header of a request, which has room for some more.
        maxLength={100}
        value={vm.runtime.getProjectName()}
        onSubmit={name => {
          vm.runtime.setProjectName(name)
          redraw()
        }}
      />
      <Icon name="pencil" size={16} />
    </label>
  )
}
