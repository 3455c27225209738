import { listDevices } from '#common/device-check/devices'
import { lastLesson, lessonKey } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import { useSettingStore } from '../../shell/stores/setting'
import type { Connection } from '../connection/connection'
import type { Media } from '../media/media'
import { dueCheck, firstKey } from './check-record'

/** Looks at microphone, camera, speaker and network before the class, as far as it is due. */
export class DeviceCheck extends Watched {
  /** What the student goes through; nothing while none runs. */
  shown: 'whole' | 'network' | undefined
  private forced = false
  private running: Promise<void> | undefined
  private ended = () => {}

  constructor(
    readonly connection: Connection,
    readonly media: Media,
  ) {
    super()
  }

  /**
   * Resolves when it has ended; at once when none is due, or the student goes through one already. Never fails.
   * @param force a whole check in any case
   */
  async run(force = false): Promise<void> {
    if (this.shown) return
    this.forced ||= force
    this.running ??= this.start()
    await this.running
  }

  /** The teacher wants it done again. */
  async again(): Promise<void> {
    await this.run(true)
    // It may have had the camera.
    await this.media.webrtc?.init(true)
  }

  private async start(): Promise<void> {
    const due = await this.due()
    if (due) {
      this.shown = due
      await new Promise<void>(done => (this.ended = done))
    }
    this.forced = false
    this.running = undefined
  }

  private async due(): Promise<'whole' | 'network' | undefined> {
    const { label } = useSettingStore().globalSetting.chooseAudioDeviceInfo ?? {}
    const { devices: microphones } = await listDevices('audioinput')
    const found = await this.media.autoCheckDevice()
    // The class may be over by now.
    if (!this.connection.inClass) return
    const { lesson } = this.connection
    const isStillThere = microphones.some(device => device.label && device.label === label)
    return dueCheck({
      force: this.forced,
      first: localStorage.getItem(firstKey) === null,
      sameLesson: lesson !== null && lessonKey(lesson) === lastLesson.read(),
      ready: this.media.deviceStatus.summary_level === 1 && found && isStillThere,
    })
  }

  /** The student has come through, or nobody needs the devices any more. */
  end(): void {
    this.shown = undefined
    this.ended()
  }
}
