import type { CourseSample } from '#common/school/lesson'
import type { Sample } from '#ide/gui/store/project'
import { askForUnsavedWork, greetIde, ideWindow } from '../class-window/block-ide'
import { freshAddress } from '../class-window/fresh-address'
import { adaptIde } from '../class-window/ide-adapter'
import { openLessonProject } from '../class-window/open-lesson-project'
import { offerToIde } from '../class-window/window-duties'
import { closeHomePage } from '../shell/desktop-window'
import { useRootStore } from '../shell/stores/root'
import type { AgoraClass } from './agora-class'

/** Gets the page ready for the IDE that loads in its frame. Resolves when the IDE is there. */
export function initIdeInfo(agora: AgoraClass): Promise<void> {
  const root = useRootStore()
  greetIde()
  void offerToIde()
  return new Promise(done => {
    window.tavoIdeLoad = result => {
      const ide = ideWindow()?.tavoIde
      if (result?.code || !ide || agora.ide) return
      agora.ide = adaptIde(ide, {
        get user() {
          return root.user
        },
        get roomId() {
          return agora.room_id
        },
      })
      ide.setToken(root.token)
      ide.setUserInfo({ nickname: root.user.nickname || root.user.name })
      askForUnsavedWork(() => agora.ide)
      closeHomePage()
      done()
    }
  })
}

/** Opens what was kept of the class's project, and keeps it from here on. */
export async function followProject({ ide }: AgoraClass): Promise<void> {
  if (!ide) return
  await ide.loadLocalProject().catch(console.warn)
  const keep = () => void ide.saveLocalProject().catch(() => {})
  ide.addListener('autoSaveLisener', keep)
  ide.addListener('savedListener', keep)
}

/** Opens a project of the lesson. What is unsaved of the open one goes to the student's works. */
export async function loadScratchProject(
  agora: AgoraClass,
  { project_url, operation_guide }: CourseSample,
  task?: number,
): Promise<void> {
  await agora.work_opened
  const { ide } = agora
  if (!ide || !project_url) return
  // The teacher has sent its task again: what the student has already made of it stays open.
  if (task !== undefined && ide.openProject.sample?.task === task) return
  const loadProject = (url: string, sample?: Sample) => ide.loadProject(freshAddress(url), sample)
  const sample = { ...(operation_guide !== undefined && { operation_guide }), ...(task && { task }) }
  await openLessonProject({ ideGui: ide, loadProject }, project_url, sample, () => !agora.is_over)
}

/** The teacher has sent a project of the lesson. */
export async function loadProjectFile(agora: AgoraClass, id: string | undefined): Promise<void> {
  if (agora.doing_exercise) return
  const sample = agora.course_info.files.find(file => String(file.id) === id)
  if (sample) await loadScratchProject(agora, sample)
}
