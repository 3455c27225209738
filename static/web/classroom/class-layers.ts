/*
 * Decides what a class page shows and in what order the panels lie over one another. Each row of
 * the table names a component and, where needed, the kinds of class it belongs to, its props and
 * its conditions. Those conditions are functions that read the open class, the root store or a
 * module's shared state when they are called, so loading this module needs no open class. Rows run
 * from lowest to highest, which makes the position of a row part of its behaviour. A page passes
 * its route to `classLayers` and gets its rows from `layersFor`.
 */
import { getBrowserInfo } from '#common/browser-info'
import { SnapshotStatus } from '#common/school/class-socket'
import { everything } from '../class-window/layers/layer'
import type { ClassRoute } from '../shell/course-redirect'
import { getLaunchParam, getUrlParam } from '../shell/launch-params'
import PictureViewer from '../shell/services/PictureViewer.vue'
import { viewer } from '../shell/services/picture-viewer'
import { useRootStore } from '../shell/stores/root'
import ChatOpener from './chat/ChatOpener.vue'
import ScreenCapture from './chat/ScreenCapture.vue'
import SidePanel from './chat/SidePanel.vue'
import CheckDevice from './device-check/CheckDevice.vue'
import { type ClassLayer, coverLayer, layersFor, workspaceLayers } from './early-layers'
import Exam from './exam/Exam.vue'
import Feedback from './feedback/Feedback.vue'
import TrialSurvey from './feedback/TrialSurvey.vue'
import ExplanationFilm from './film/ExplanationFilm.vue'
import FilmDialog from './film/FilmDialog.vue'
import { preview } from './film/film-dialog'
import LessonFilm from './film/LessonFilm.vue'
import LookBack from './film/LookBack.vue'
import PracticeGuide from './film/PracticeGuide.vue'
import FunLessons from './fun-lessons/FunLessons.vue'
import EnlargedPicture from './media/EnlargedPicture.vue'
import GroupVoices from './media/GroupVoices.vue'
import MicrophoneLevel from './media/MicrophoneLevel.vue'
import PinnedTeacher from './media/PinnedTeacher.vue'
import { hasTeacherPicture, seesEnlarged, seesTeacherScreen } from './media/seen-pictures'
import TeacherScreen from './media/TeacherScreen.vue'
import FlyingStar from './people/FlyingStar.vue'
import PinnedRaiseHand from './people/PinnedRaiseHand.vue'
import Invitation from './people/round-table/Invitation.vue'
import MicrophoneQueue from './people/round-table/MicrophoneQueue.vue'
import RoundTable from './people/round-table/RoundTable.vue'
import OpenQuestion from './questions/OpenQuestion.vue'
import QuestionAnnouncement from './questions/QuestionAnnouncement.vue'
import { panelOf } from './questions/question-panels'
import AskForName from './room/AskForName.vue'
import BeginNotice from './room/BeginNotice.vue'
import ClassRest from './room/ClassRest.vue'
import CountDown from './room/CountDown.vue'
import ClassOver from './room/class-over/ClassOver.vue'
import LowMemory from './room/LowMemory.vue'
import RefreshButton from './room/RefreshButton.vue'
import LockNotice from './steering/LockNotice.vue'
import { useClass } from './use-class'
import SlideBoard from './whiteboard/SlideBoard.vue'
import AskForPhone from './workspace/AskForPhone.vue'
import BeginnerGuide from './workspace/BeginnerGuide.vue'
import HandIn from './workspace/HandIn.vue'
import HomeworkPanel from './workspace/HomeworkPanel.vue'
import LastProjectPublish from './workspace/LastProjectPublish.vue'
import PassedWork from './workspace/PassedWork.vue'
import TaskCard from './workspace/TaskCard.vue'
import TeacherIdeShare from './workspace/TeacherIdeShare.vue'
import UploadProgress from './workspace/UploadProgress.vue'

/**
 * Some components have one row for each kind of class, such as LessonFilm for `blocks` and again
 * for `python`. The `in` lists of such rows must not overlap, or one page would have the component
 * twice.
 */
const blocks: readonly ClassRoute[] = ['scratch', 'rovik']
const python: readonly ClassRoute[] = ['pythonClass']

/**
 * Calls `useClass` anew each time. A class kept in a constant here would be read while the module
 * loads, before `openClassPage` has set one.
 */
const inClass = () => useClass().connection.inClass
const room = () => useClass().steering.roomStatus
/**
 * Unlike `inClass` this doesn't depend on the connection, so rows that use it can stand before the
 * class begins and after it ends.
 */
const isKnown = () => Boolean(useRootStore().user.id)
const opensSomething = () =>
  Boolean(getLaunchParam('project_id') || getLaunchParam('homeworkId') || getUrlParam('project_url'))
/** Recorded lessons are for whoever has come without a lesson or work. */
const isFree = () => !useClass().work.isCovered && !inClass()

/** What the student has begun to write outlives the class, and waits for the end of another task. */
function canPublish(): boolean {
  // Publishing that has begun keeps the card after the class: with `isPublishing` true,
  // `inClass()` may turn false and the answer stays true. Otherwise the student must be in class
  // without a task. Both ways need a project, so an empty `publishable` hides the card.
  const { work } = useClass()
  return (work.isPublishing || (inClass() && !work.hasTask)) && Boolean(work.publishable?.project)
}

/** The table goes with sound and picture, a moment before the page does. */
const seesTable = () => useClass().steering.atTable && useClass().media.webrtc !== null
/**
 * The condition for covering only. The row of TeacherScreen shows its component throughout the
 * class and asks this to learn when it lies over the page.
 */
const seesScreen = () => inClass() && seesTeacherScreen(useClass().people)
const isCameraPinned = () =>
  inClass() && useClass().steering.teacherCameraSetTopStatus && hasTeacherPicture(useClass().people)

/** In a practice the student works beside the film, and the tour hides it. */
const filmCoversPython = () =>
  useClass().film.isShown && !useClass().film.practice && useClass().work.beginnerGuide.step === 0

/**
 * Serves the row of ScreenCapture as both `shows` and `fills`, so the two can't disagree.
 */
const isCapturing = () => inClass() && useClass().chat.capture.address !== ''

/**
 * All that a class page shows, lowest first. Who adds a panel adds a row where it belongs, and says what waits below
 * it; no panel has a height of its own. Dialogs lie above them all, wherever their row stands.
 */
const layers: readonly ClassLayer[] = [
  // Where the student works
  ...workspaceLayers,

  // What stands around it
  { in: blocks, component: CountDown, makesWay: true },
  { component: MicrophoneLevel, makesWay: true, shows: () => useClass().connection.lesson !== null },
  { in: ['scratch'], component: FunLessons, makesWay: true, shows: () => isFree() && !opensSomething() },
  {
    in: ['rovik'],
    component: FunLessons,
    makesWay: true,
    // Launch parameters don't count here, unlike in the row for scratch: a page opened with
    // `project_id` may still offer these lessons, as long as `isFree` holds and the root store's
    // flag is set.
    shows: () => isFree() && useRootStore().isWisdom,
  },
  {
    in: blocks,
    component: HomeworkPanel,
    makesWay: true,
    // The id alone isn't enough: the panel also waits until `work.ide` is set. It doesn't ask for
    // `inClass`, so homework opens without a lesson.
    shows: () => Boolean(getLaunchParam('homeworkId') && useClass().work.ide),
  },
  {
    in: ['scratch'],
    component: LastProjectPublish,
    is: 'question',
    makesWay: true,
    // Each work has a card of its own.
    props: () => ({ key: useClass().work.publishable?.project?.id, last: useClass().work.publishable }),
    shows: canPublish,
  },
  { in: blocks, component: HandIn, is: 'question', makesWay: true, shows: inClass },
  {
    component: TaskCard,
    is: 'question',
    makesWay: true,
    // A workspace that lists the tasks itself gets no card, which would show the same task twice.
    shows: () => inClass() && useClass().work.hasTask && !useClass().work.workspace.listsTasks,
  },

  // The lesson's video, and what it stops for
  {
    component: LockNotice,
    // LockNotice has two rows, told apart by `kind`. This one has no `holds`, while the one for
    // `blackScreen` further up holds everything.
    props: () => ({ kind: 'videoLock' }),
    // Where the video stops, the student has to work on.
    shows: () => inClass() && useClass().steering.videoLock && useClass().film.isWatched,
  },
  {
    in: blocks,
    component: LessonFilm,
    is: 'film',
    // A function, where other rows have a plain `true`, because the answer changes while the film
    // is mounted: in a practice it makes way, otherwise it doesn't.
    makesWay: () => useClass().film.practice,
    shows: inClass,
    // The film stays mounted for the whole class, so `isShown` has to be asked here. With a film
    // shown, `practice` false gives true here and false for `makesWay`; `practice` true turns both
    // round.
    liesInFront: () => useClass().film.isShown && !useClass().film.practice,
  },
  {
    in: python,
    component: LessonFilm,
    is: 'film',
    // The same film as above, but laid over the page. Its `covers` gives way to the beginner's
    // tour, which the row for `blocks` doesn't ask about.
    props: () => ({ coversPage: true }),
    shows: inClass,
    covers: filmCoversPython,
    holds: ['workspace'],
  },
  {
    component: QuestionAnnouncement,
    // Compared with `undefined` and not tested for truth, so a falsy value such as 0 would still
    // count as an announcement.
    shows: () => useClass().questions.announces !== undefined,
    holds: ['workspace'],
  },
  {
    component: OpenQuestion,
    is: 'question',
    // A question can be current and have no panel. Asking `panelOf` keeps this row from holding
    // the workspace for a question that it couldn't show.
    shows: () => panelOf(useClass().questions.current) !== undefined,
    holds: ['workspace'],
  },
  // It helps with the questions.
  {
    component: LookBack,
    is: 'film',
    makesWay: true,
    shows: () => inClass() && useClass().film.lookBack.film !== null,
  },
  {
    component: ExplanationFilm,
    is: 'film',
    shows: () => useClass().questions.explanation !== '',
    // Whether the film fills the screen is decided by the questions it belongs to, not by `film`.
    fills: () => useClass().questions.fillsScreen,
    holds: everything,
  },
  {
    component: FilmDialog,
    is: 'film',
    // `preview` is shared state of its module and not part of the open class, so this row works
    // without asking `useClass`.
    covers: () => preview.previewDig,
    fills: () => preview.full,
    holds: everything,
  },
  { component: PassedWork, is: 'question', covers: () => useClass().work.passed.isShown, holds: everything },

  // What the teacher shows
  {
    in: blocks,
    component: TeacherIdeShare,
    // Holds everything and yet sets `revealsWorkspace`, which no other row written out here does.
    shows: () => inClass() && useClass().work.ideSocket.scratchInfo.status === SnapshotStatus.synsnapshot,
    holds: everything,
    revealsWorkspace: true,
  },
  {
    component: LockNotice,
    props: () => ({ kind: 'blackScreen' }),
    shows: () => inClass() && useClass().steering.lock,
    holds: everything,
  },
  { component: GroupVoices, shows: () => inClass() && room().isGroupChat === 1, holds: ['film'] },
  { component: EnlargedPicture, shows: () => inClass() && seesEnlarged(useClass()) },
  {
    component: SlideBoard,
    // Names `film` and `question` one by one instead of `everything`, so the workspace isn't among
    // what it holds.
    shows: () => inClass() && useClass().whiteboard.isOpen,
    holds: ['film', 'question'],
    endsProgram: true,
  },
  { component: RoundTable, shows: seesTable, holds: everything, endsProgram: true },
  { component: Invitation, shows: () => useClass().people.table.invites, holds: everything },
  { component: TeacherScreen, shows: inClass, covers: seesScreen, holds: everything, endsProgram: true },
  {
    component: MicrophoneQueue,
    props: () => ({ floating: true }),
    // The rows of RoundTable and TeacherScreen stand lower, so the queue floats above a shared
    // screen. All three conditions must hold, and `=== true` makes a missing field count as no.
    shows: () => seesTable() && room().rIsRaiseMode === true && room().teacherScreenShare === true,
  },

  {
    component: PictureViewer,
    // A function, so `aside` follows the chat as it opens and closes while a picture is on view.
    props: () => ({ inPage: true, aside: useClass().chat.isOpen }),
    covers: () => viewer.previewPicVisible,
    holds: ['workspace'],
  },
  // Teacher and student can always reach each other
  {
    component: PracticeGuide,
    props: () => ({ step: 1 }),
    // The guide has two rows because its steps lie at different heights: step 1 below ChatOpener
    // and SidePanel, step 0 above them. The step can't be both, so one row shows at most.
    shows: () => useClass().film.guide.step === 1,
    holds: ['film'],
  },
  { component: ChatOpener, makesWay: true, shows: () => inClass() && !useClass().chat.isOpen },
  { component: SidePanel, makesWay: true, shows: inClass },
  {
    component: PracticeGuide,
    props: () => ({ step: 0 }),
    // Strictly 0: a step of null or undefined shows neither row, which a test for falsiness would
    // get wrong.
    shows: () => useClass().film.guide.step === 0,
    holds: ['film'],
  },
  {
    in: python,
    component: BeginnerGuide,
    // The counterpart of `filmCoversPython`, which needs step 0. From step 1 on the tour covers
    // the page and the film doesn't.
    covers: () => useClass().work.beginnerGuide.step > 0,
    holds: everything,
  },
  {
    component: ClassRest,
    shows: inClass,
    // Mounted for the whole class, but it covers the page only while some of the rest is left; at
    // 0 the page is free again.
    covers: () => useClass().room.rest.left > 0,
    holds: everything,
    endsProgram: true,
  },
  { component: PinnedTeacher, shows: isCameraPinned, holds: everything },
  { in: blocks, component: PinnedRaiseHand, shows: isCameraPinned },
  { component: FlyingStar, shows: () => useClass().people.stars.flying !== undefined },
  {
    component: ScreenCapture,
    is: 'question',
    shows: isCapturing,
    fills: isCapturing,
    holds: everything,
  },

  // The way into the class, and out of it
  { component: BeginNotice },
  {
    component: CheckDevice,
    // Doesn't ask for `inClass`, so the check can open before the student has entered.
    shows: () => useClass().deviceCheck.isOpen,
    holds: everything,
    endsProgram: true,
  },
  { in: blocks, component: UploadProgress },
  { in: blocks, component: TrialSurvey },
  { in: blocks, component: AskForPhone },
  { component: LowMemory, shows: () => getBrowserInfo().system === 'win' },
  { component: AskForName, shows: isKnown },
  {
    component: Exam,
    // Without a paper the chain yields `undefined`, which `=== true` turns into a plain false.
    shows: () => useClass().exam.paper?.visible === true,
    holds: everything,
  },
  { component: Feedback, covers: () => useClass().feedback.form !== null, holds: ['film'] },
  {
    component: ClassOver,
    shows: isKnown,
    // Every scene except `'closed'` covers the page, so a scene that is added later covers it
    // without a change here.
    covers: () => useClass().room.lastScene !== 'closed',
    holds: everything,
    endsProgram: true,
  },
  coverLayer,
  { in: blocks, component: RefreshButton, shows: () => useClass().steering.canRefresh },
  // The workspace has one of its own, but a film that doesn't go on advises to press it, and covers it.
  { in: python, component: RefreshButton, shows: () => useClass().steering.canRefresh && filmCoversPython() },
]

/**
 * The table itself stays private to this module; pages take their rows through here, so the choice
 * by route can't be skipped.
 */
export const classLayers = (route: ClassRoute): readonly ClassLayer[] => layersFor(route, layers)
