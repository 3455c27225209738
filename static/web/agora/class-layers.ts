import { everything, type Layer } from '../class-window/layers/layer'
import IdeLoadingAnimation from '../class-window/pictures/IdeLoadingAnimation.vue'
import PictureViewer from '../shell/services/PictureViewer.vue'
import { viewer } from '../shell/services/picture-viewer'
import { QuestionType } from '../shell/vocabulary/classroom'
import SidePanel from './chat/SidePanel.vue'
import CheckDevice from './device-check/CheckDevice.vue'
import ExplanationFilm from './film/ExplanationFilm.vue'
import LessonFilm from './film/LessonFilm.vue'
import TeacherScreen from './media/TeacherScreen.vue'
import Invitation from './people/round-table/Invitation.vue'
import RoundTable from './people/round-table/RoundTable.vue'
import StarReward from './people/StarReward.vue'
import OpenQuestion from './questions/OpenQuestion.vue'
import BeginNotice from './room/BeginNotice.vue'
import ClassOver from './room/ClassOver.vue'
import ClassRest from './room/ClassRest.vue'
import CountDown from './room/CountDown.vue'
import { useClass } from './use-class'
import SlideBoard from './whiteboard/SlideBoard.vue'
import HandInBox from './workspace/HandInBox.vue'
import IdeFrame from './workspace/IdeFrame.vue'
import TaskButtons from './workspace/TaskButtons.vue'

/** The student works in the IDE, beside the clock of the question. */
const isPractice = () => useClass().questions.current?.type === QuestionType.practice
/** In a practice, and with a task that has been read, the student works in the IDE. */
const questionCovers = () => !useClass().work.isOnTask && !isPractice()

const isOver = () => !useClass().connection.inClass && !useClass().connection.isElsewhere

interface ClassLayer extends Layer {
  /** The lesson's film does not go on by itself afterwards, as it does below all others: somebody has to play it. */
  stopsFilm?: true
}

const filmIsStopped = () => classLayers.some(({ stopsFilm, shows }) => stopsFilm && shows?.(undefined))

/**
 * All that the page shows, lowest first, and what waits below each. Whoever adds something adds a row here, as in the
 * other classroom.
 */
export const classLayers: readonly ClassLayer[] = [
  { component: IdeFrame, is: 'workspace' },
  { component: CountDown, makesWay: true },
  {
    component: LessonFilm,
    is: 'film',
    props: () => ({ key: useClass().film.video?.id, isStopped: filmIsStopped() }),
    shows: () => useClass().film.isOpen,
    liesInFront: () => useClass().film.isShown,
  },
  {
    component: OpenQuestion,
    is: 'question',
    props: () => ({ key: useClass().questions.current?.id }),
    shows: () => useClass().questions.isOpen,
    covers: questionCovers,
    holds: ['workspace'],
    makesWay: isPractice,
  },
  {
    component: ExplanationFilm,
    is: 'film',
    shows: () => useClass().questions.explanation !== '',
    holds: everything,
  },
  { component: StarReward, shows: () => useClass().people.stars.reward > 0, holds: everything },
  { component: TaskButtons, is: 'question', makesWay: true, shows: () => useClass().work.hasTask },
  { component: HandInBox, is: 'question', shows: () => useClass().work.handsIn, holds: everything },
  {
    component: RoundTable,
    shows: () => useClass().steering.atTable,
    holds: everything,
    endsProgram: true,
    stopsFilm: true,
  },
  {
    component: PictureViewer,
    props: () => ({ inPage: true, aside: useClass().chat.isOpen }),
    covers: () => viewer.previewPicVisible,
    holds: ['workspace'],
  },
  // The student can write to the teacher beside all of these.
  { component: SidePanel, makesWay: true, shows: () => useClass().connection.inClass },
  {
    component: TeacherScreen,
    shows: () => useClass().media.teacher.sharesScreen,
    holds: everything,
    endsProgram: true,
  },
  {
    component: SlideBoard,
    shows: () => useClass().whiteboard.isOpen,
    holds: everything,
    endsProgram: true,
    stopsFilm: true,
  },
  { component: ClassRest, shows: () => useClass().room.rest.left > 0, holds: everything, endsProgram: true },
  {
    component: CheckDevice,
    shows: () => useClass().deviceCheck.isOpen,
    holds: everything,
    endsProgram: true,
  },
  { component: Invitation, shows: () => useClass().people.table.invites, holds: everything },
  {
    component: BeginNotice,
    // It comes anew when the lesson begins.
    props: () => ({ key: Number(useClass().room.countDown.left > 0) }),
    shows: () => useClass().room.notice.isTold,
    holds: everything,
  },
  { component: ClassOver, shows: isOver, holds: everything, endsProgram: true },
  {
    component: IdeLoadingAnimation,
    props: () => ({ loadingProgress: useClass().work.progress }),
    shows: () => useClass().work.isCovered,
    holds: everything,
  },
]
