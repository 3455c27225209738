import { FirstUse } from '../kit/FirstUse'
import type { SoundLibraryProps } from './SoundLibraryDialog'

const load = () => import('./SoundLibraryDialog')

/** Where sounds are chosen. Its code comes when it first opens. */
export function LazySoundLibrary(props: SoundLibraryProps) {
  return (
    <FirstUse load={load} onFail={props.onRequestClose}>
      {({ SoundLibraryDialog }) => <SoundLibraryDialog {...props} />}
    </FirstUse>
  )
}
