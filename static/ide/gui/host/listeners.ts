/**
 * What a host hears from the IDE. Spelled so by hosts outside this project, such as the tablet app. The defaults only
 * write to the console.
 */
export interface HostListeners {
  /** After an edit that is worth saving. */
  autoSaveLisener(): void
  /** A save has brought the open work to the service. */
  savedListener(): void
  exitHomeworkModeLisener(): void
  synCaptureLisener(value: unknown): void
  /** While the host mirrors the page: another project is being opened. */
  synNewProjectLisener(project: { projectUrl: string } | { projectData: Blob }): void
}

export function defaultListeners(): HostListeners {
  return {
    autoSaveLisener: () => console.log('autoSaveLisener'),
    savedListener: () => console.log('savedListener'),
    exitHomeworkModeLisener: () => console.log('exitHomeworkModeLisener'),
    synCaptureLisener: value => console.log('synCaptureLisener: ', value),
    synNewProjectLisener: project => console.log('synNewProjectLisener: ', project),
  }
}
