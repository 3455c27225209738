/** Values that travel between the student's and the teacher's client and to the service, exactly as they stand. */

export enum RaiseHandState {
  /** Waiting for the teacher. */
  start = 1,
  connected = 2,
  /** No hand raised; every class starts so. */
  disconnect = 3,
  cancel = 4,
}

export enum ClassModel {
  /** Voices only, no pictures of anybody. */
  audio = 0,
  video = 1,
}

/** What reward stars are granted for. The service knows the numbers; the names are ours. */
export enum RewardKind {
  answeredAtOnce = 1,
  answeredLater = 2,
  freestyle = 3,
  roundtableDefault = 4,
  classOverLevel0 = 5,
  classOverLevel1 = 6,
  classOverLevel2 = 7,
  classOverLevel3 = 8,
  lastProjectPublished = 9,
  unknown = 10,
  lastProjectPublishedWithVoice = 11,
}

export enum OssBusinessId {
  scratchProject = 1004,
  record = 1007,
  pythonProject = 2000,
}

/** The class client's own numbers: the portal counts a Python course as 12. */
export enum CourseType {
  scratch = 10,
  python = 11,
  rovik = 12,
}

export enum CourseClassification {
  scratch = 101,
  rovik = 102,
}

export enum NoticeScope {
  all = 1,
  only = 2,
}

export enum QuestionType {
  singleChoice = 'DANXUAN',
  multipleChoice = 'DUOXUAN',
  subjective = 'ZHUGUAN',
  freeStyle = 'FREESTYLE',
  practice = 'DONGSHOU',
  completion = 'TIANKONG',
  thinking = 'SIKAO',
  matching = 'LIANXIAN',
  subjectiveChoice = 'ZHUGUANDANXUAN',
}

/** Fields of a student's status in the room; the student's client sends some of them as operations. */
export const StudentStatusKey = ownNames(
  'raiseHandTime',
  'prohibitRaiseHandStatus',
  'videoPlay',
  'videoLock',
  'lock',
  'raiseHandStatus',
  'studentAudioStatus',
  'busyStatus',
  'teacherCameraSetTopStatus',
  'teacherCameraStatus',
  'teacherAudioStatus',
  'classModel',
  'classStage',
  'studentIsGroupChat',
  'roomStatus',
  'addGroupRaise',
  'removeGroupRaise',
  'version',
  'integrals',
  'roleType',
  'integralsSkip',
  'imState',
  'addGroupChat',
)
export type StudentStatusKey = keyof typeof StudentStatusKey

function ownNames<Name extends string>(...names: Name[]): { readonly [Key in Name]: Key } {
  return Object.fromEntries(names.map(name => [name, name])) as { [Key in Name]: Key }
}
