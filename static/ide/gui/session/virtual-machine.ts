/*
 * Keeps a project name and emits the events for a finished download and a stop, while loading,
 * starting and the settings do nothing. A save gives an empty Blob.
 */
import { Emitter } from '#common/emitter'

/** Holds the place of the VM: opens everything, runs nothing. */
export class VirtualMachine extends Emitter {
  initialized = false
  readonly runtime = {
    name: '',
    getProjectName() {
      // `this` is the runtime object, so both name methods must be called on it, not detached.
      return this.name
    },
    setProjectName(name: string) {
      this.name = name
    },
    storage: { load: async (..._asset: unknown[]): Promise<{ data: unknown }> => ({ data: '{}' }) },
  }
  async loadProject(_project: unknown): Promise<void> {}
  async downloadProjectId(_id: string): Promise<void> {
    this.emit('RES_DOWN_LOAD_FINISHED')
  }
  async saveProjectSb3(_options?: object): Promise<Blob> {
    return new Blob()
  }
  async getProjectCover(): Promise<string> {
    // Being async, this rejects instead of throwing at the call.
    throw new Error('vm.renderer is null')
  }
  greenFlag() {}
  stopAll() {
    this.emit('PROJECT_STOP_ALL')
  }
  start(_interval?: number) {}
  pause() {}
  refreshVM() {}
  setCompatibilityMode(_on: boolean) {}
  setWebsocketHost(_url: string) {}
  setRemoteAudiosList(_names: string[]) {}
  setRemoteImagesList(_names: string[]) {}
  postIOData(_device: string, _data: object) {}
}
