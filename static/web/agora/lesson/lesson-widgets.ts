/*
 * Describes the layers that a lesson puts on the page: film, question, explanation, reward, task,
 * handing in and rest. Each entry reads the shared class state to say when it shows and what its
 * component gets, and turns the component's events into calls or writes on that same state.
 * Nothing is kept here, so one layer brings up another only through the state: a stop reported by
 * the film goes to the questions, and a chosen explanation sets the address that shows its own
 * film.
 */
import type { AgoraClass } from '../agora-class'
import type { AgoraWidget } from '../page-layers'
import type { AnswerResult } from './answers'
import { courseEnd, pauseVideo, stopPoints, watchingVideo } from './course-video'
import Player, { type VideoProgress } from './Player.vue'
import Questions from './Questions.vue'
import {
  checkMissionAgain,
  confirmUploadWork,
  explained,
  getTestResult,
  hideAllVideoAndQuestionsCover,
  requestQuestion,
  rewindVideo,
  uploadWork,
} from './questions'
import Rest from './Rest.vue'
import Rewind from './Rewind.vue'
import Star from './Star.vue'
import { addStar } from './stars'
import Upload from './Upload.vue'

/** A work that still runs would sound along with the film. */
const silencesWork = (agora: AgoraClass) => ({ returnVideoStarts: () => agora.ide?.stopStage() })

export const playerWidget: AgoraWidget = {
  name: 'player',
  component: Player,
  // Stays true while a question hides the film: only `visible` falls then, so the player keeps its
  // place and `resumeVideo` can let it go on.
  shows: agora => agora.course_video_incoming,
  props(agora) {
    const { current_course_video, default_course_video: place } = agora
    return {
      source: current_course_video?.resource_url,
      courseName: current_course_video?.name,
      stop_points: stopPoints(agora),
      visible: agora.course_video_display,
      aside: agora.open,
      defaultCurrent: place.current,
      defaultAlreadyPlayed: place.farthest,
      defaultNextQuestion: place.next_question_id,
    }
  },
  events: agora => ({
    ...silencesWork(agora),
    // May come as often as the player likes: `watchingVideo` drops what follows within a second of
    // the last report.
    returnVideoPlaying: (progress: VideoProgress) => watchingVideo(agora, progress),
    returnQuestionId: (id: number) => requestQuestion(agora, id),
    returnVideoPaused: () => pauseVideo(agora),
    returnVideoEnded: () => courseEnd(agora),
    'update:defaultCurrent': (second: null) => (agora.default_course_video.current = second),
    'update:defaultAlreadyPlayed': (second: null) => (agora.default_course_video.farthest = second),
    'update:defaultNextQuestion': (id: string) => (agora.default_course_video.next_question_id = id),
  }),
}

export const questionWidget: AgoraWidget = {
  name: 'questions',
  component: Questions,
  // Also true for a task put aside; `hide` tells the two apart, so the question is still there
  // when the student comes back to it.
  shows: agora => agora.doing_exercise,
  // The id as key gives another question a fresh component, with nothing left over from the one
  // before.
  props: ({ current_question, explanation_url, open, question_aside }) => ({
    key: current_question?.id,
    questionsId: current_question?.id,
    questionsList: current_question,
    aside: open,
    hide: question_aside,
    explaining: explanation_url !== '',
  }),
  events: agora => ({
    returnTestResult: (result: AnswerResult) => getTestResult(agora, result),
    returnHideAllCover: () => hideAllVideoAndQuestionsCover(agora),
    returnExplanation: (url: string) => (agora.explanation_url = url),
    'update:hide': (hidden: boolean) => (agora.question_aside = hidden),
  }),
}

/** In a practice, and with a task that is put aside, the student works in the IDE. */
export const questionCovers = ({ current_question, question_aside }: AgoraClass): boolean =>
  !question_aside && current_question?.type !== 'DONGSHOU'

/** Explains an opinion. */
export const explanationWidget: AgoraWidget = {
  component: Player,
  // The address doubles as the switch: `returnExplanation` of the question sets it, and an empty
  // one shows nothing.
  shows: agora => agora.explanation_url !== '',
  props: agora => ({ source: agora.explanation_url, aside: agora.open }),
  events: agora => ({
    ...silencesWork(agora),
    returnVideoEnded: () => explained(agora),
    // A film that cannot be played counts as seen, or the student would be stuck behind it.
    returnVideoFailed: () => explained(agora),
  }),
}

export const rewardWidget: AgoraWidget = {
  component: Star,
  shows: agora => agora.star_display,
  props: agora => ({ star: agora.prize_star_count, flag: agora.star_display, aside: agora.open }),
  events: agora => ({
    returnSendStarOver: () => addStar(agora),
    'update:flag': (shown: boolean) => (agora.star_display = shown),
  }),
}

export const taskWidget: AgoraWidget = {
  component: Rewind,
  // `closeQuestion` clears this flag together with those of the question and of handing in, so the
  // three layers go at once.
  shows: agora => agora.is_manipulation,
  // A task can be open without a film; the empty thumb then keeps an earlier film's cover from
  // showing, since `current_course_video` outlives its film.
  props: ({ course_video_incoming, current_course_video }) => ({
    thumb: course_video_incoming ? current_course_video?.cover_url : '',
  }),
  events: agora => ({
    returnRewind: () => rewindVideo(agora),
    returnCheck: () => checkMissionAgain(agora),
    returnUpload: () => uploadWork(agora),
  }),
}

export const handInWidget: AgoraWidget = {
  component: Upload,
  shows: agora => agora.uploadFilesCover,
  props: agora => ({ cover: agora.upload_picture, show: agora.uploadFilesCover }),
  events: agora => ({
    returnConfirmUpload: () => confirmUploadWork(agora),
    'update:show': (shown: boolean) => (agora.uploadFilesCover = shown),
  }),
}

/**
 * Has no events: the student can only wait, and the state alone ends it.
 */
export const restWidget: AgoraWidget = {
  component: Rest,
  shows: agora => agora.rest_cover,
  props: agora => ({ restTime: agora.rest_time }),
}
