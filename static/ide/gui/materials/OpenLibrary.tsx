import { FirstUse } from '../kit/FirstUse'
import type { MaterialLibraryProps } from './MaterialLibrary'

const load = () => import('./MaterialLibrary')

/** The material library as other screens open it: its code comes when it is first needed. */
export function OpenLibrary(props: MaterialLibraryProps) {
  return (
    <FirstUse load={load} onFail={props.onRequestClose}>
      {({ MaterialLibrary }) => <MaterialLibrary {...props} />}
    </FirstUse>
  )
}
