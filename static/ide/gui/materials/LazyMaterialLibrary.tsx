import { FirstUse } from '../kit/FirstUse'
import type { MaterialLibraryProps } from './MaterialLibraryDialog'

const load = () => import('./MaterialLibraryDialog')

/** Where sprites, costumes and backdrops are chosen. Its code comes when the first library opens. */
export function LazyMaterialLibrary(props: MaterialLibraryProps) {
  return (
    <FirstUse load={load} onFail={props.onRequestClose}>
      {({ MaterialLibraryDialog }) => <MaterialLibraryDialog {...props} />}
    </FirstUse>
  )
}
