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
import RoundTable from './people/round-table/RoundTable.vue'
import StarReward from './people/StarReward.vue'
import OpenQuestion from './questions/OpenQuestion.vue'
import ClassOver from './room/ClassOver.vue'
import ClassRest from './room/ClassRest.vue'
import CountDown from './room/CountDown.vue'
import Notice from './room/Notice.vue'
import { useClass } from './use-class'
import SlideBoard from './whiteboard/SlideBoard.vue'
import HandIn from './workspace/HandIn.vue'
import IdeFrame from './workspace/IdeFrame.vue'
import TaskButtons from './workspace/TaskButtons.vue'

/** What the student is told of the lesson's beginning. */
const notices = {
  prepares: { title: '准备上课', content: '准备开课了，老师正在准备中，请做好上课准备哦~' },
  begins: { title: '开始上课', content: '正式开始上课啦' },
}

const invitation = {
  auto: true,
  title: '邀请加入圆桌讨论',
  content:
    '现在有一个好玩的圆桌互动讨论环节， 你可以认识和你一起上课的小伙伴哦 ～我们一起去看看吧！o(=•ェ•=)m',
}

/** In a practice, and with a task that is put aside, the student works in the IDE. */
function questionCovers(): boolean {
  const { current, isAside } = useClass().questions
  return !isAside && current?.type !== QuestionType.practice
}

/**
 * All that the page shows, lowest first, and what waits below each. Whoever adds something adds a row here, as in the
 * other classroom.
 */
export const classLayers: readonly Layer[] = [
  { component: IdeFrame, is: 'workspace' },
  { component: CountDown, makesWay: true },
  { component: LessonFilm, is: 'film', shows: () => useClass().film.isOpen },
  {
    component: OpenQuestion,
    is: 'question',
    props: () => ({ key: useClass().questions.current?.id }),
    shows: () => useClass().questions.isOpen,
    covers: questionCovers,
    holds: ['workspace'],
  },
  {
    component: ExplanationFilm,
    is: 'film',
    shows: () => useClass().questions.explanation !== '',
    holds: everything,
  },
  { component: StarReward, shows: () => useClass().people.stars.reward > 0, holds: everything },
  { component: TaskButtons, is: 'question', makesWay: true, shows: () => useClass().questions.isTask },
  { component: HandIn, is: 'question', shows: () => useClass().work.handsIn, holds: everything },
  { component: RoundTable, shows: () => useClass().media.atTable, holds: everything },
  {
    component: PictureViewer,
    props: () => ({ inPage: true, aside: useClass().chat.isOpen }),
    covers: () => viewer.previewPicVisible,
    holds: ['workspace'],
  },
  // The student can write to the teacher beside all of these.
  { component: SidePanel, makesWay: true, shows: () => !useClass().connection.isOver },
  { component: TeacherScreen, shows: () => useClass().media.teacher.sharesScreen, holds: everything },
  { component: SlideBoard, shows: () => useClass().whiteboard.isOpen, holds: everything },
  { component: ClassRest, shows: () => useClass().room.rest.left > 0, holds: everything },
  { component: CheckDevice, shows: () => useClass().deviceCheck.isOpen, holds: everything },
  {
    component: Notice,
    props: () => invitation,
    events: () => ({ close: () => useClass().people.table.join() }),
    shows: () => useClass().people.table.invites,
    holds: everything,
  },
  {
    component: Notice,
    props: () => {
      const { connection, room } = useClass()
      const { notice } = room
      return { key: notice, ...(notice && notices[notice]), headline: `《${connection.lesson.title}》` }
    },
    events: () => ({ close: () => useClass().room.closeNotice() }),
    shows: () => useClass().room.notice !== undefined,
    holds: everything,
  },
  { component: ClassOver, shows: () => useClass().connection.isOver, holds: everything },
  {
    component: IdeLoadingAnimation,
    props: () => ({ loadingProgress: useClass().work.progress }),
    shows: () => useClass().work.isCovered,
    holds: everything,
  },
]
