import { askAnswer, get, getAnswer, patch, post, remove } from '../endpoints'
import type { CorrectionReport, CourseReport } from './after-class'
import type { ClassInfo } from './class-info'
import type { FunLesson, StudySchedule } from './lesson'
import type { Mentor, Student } from './student'
import type { Program, SavedWork } from './work'

/**
 * The endpoints that portal and class client both use; each adds its own. Paths and fields are spelled so by the
 * service, the names are ours.
 */
export const schoolEndpoints = {
  // Account
  LOGIN: post<{ token: string }>('/scratch-server/student/login', 'token'),
  /** Ends the login whose token is `login`: the request's own is gone by then. */
  Logout: post('/scratch-server/student/logout'),
  SignUp: post('/scratch-server/student/sign_up'),
  CheckVerifyCode: post('/scratch-server/student/verify_codes:check'),
  ResetPassword: post('/scratch-server/student/reset_password'),
  EditPassword: patch('/scratch-server/student/users:password'),
  UpdateUserInfo: patch<{ user: Student }>('/scratch-server/student/users'),
  GetProfile: get<{ user: Student; tl_info?: Mentor }>('/scratch-server/student/users:profile', 'user'),
  UploadAvatar: post<{ access_url: string }>('/scratch-server/student/upload', 'access_url'),
  GetNotifications: get<{ total: number }>('/scratch-server/student/notifications', 'total'),
  GetQrCodeToCommunity: post('/student/student/get_qrcode_to_community'),

  // Series and lessons
  GetSeries: get('/scratch-server/student/series'),
  GetCourseDetail: get('/scratch-server/student/series/{id}'),
  CreateBuySeriesOrder: post('/scratch-server/student/orders'),
  GetMyStudySchedules: get<{ study_schedules: StudySchedule[] | null }>(
    '/scratch-server/student/study_schedules',
    'study_schedules',
  ),
  GetNextStudySchedules: get<LessonReply>('/scratch-server/student/study_schedules:next', 'study_schedule'),
  GetLastStudySchedules: get<LessonReply>('/scratch-server/student/study_schedules:last', 'study_schedule'),
  GetClassInfo: get<ClassInfo>('/scratch-server/student/study_schedules:current', 'study_schedule'),
  /** Recorded lessons for everybody, each with a project to begin with. */
  GetWisdomCourse: askAnswer<{ items: FunLesson[] | null }>('/wisdom_campus/student/interesting_course_get'),
  GetUserCourseReports: get<{ user_course_report: CourseReport }>(
    '/scratch-server/student/user_course_reports/{id}',
    'user_course_report',
  ),
  GetUserHomeworkReports: get<{ user_homework_correction: CorrectionReport }>(
    '/scratch-server/student/user_homework_corrections/{id}',
    'user_homework_correction',
  ),
  /** The slides of a lesson. */
  GetCoursePPT: getAnswer<{ url: string }[] | null>('/nest-server/courseware/getCourseware'),
  /** The video as one file, and as a playlist. */
  GetVideoUrl: get<{ video_url?: string; video_hls?: string }>('/scratch-server/student/video_url'),

  // Works
  /** Of a student without works it may say nothing. */
  GetProjects: get<{ projects?: SavedWork[] | null; total?: number }>('/scratch-server/student/projects'),
  GetProject: get<{ project: SavedWork }>('/scratch-server/student/projects/{id}', 'project'),
  UploadProjects: patch<{ project: SavedWork }>('/scratch-server/student/projects/{id}', 'project'),
  deleteOssScratch: remove('/scratch-server/student/projects/{project_id}'),
  SetOpenProject: post<{ program: Program }>('/scratch-server/student/programs', 'program'),
  SetPrivateProject: remove('/scratch-server/student/programs/{id}'),
  OssAuth:
    askAnswer<Record<'dir' | 'accessid' | 'policy' | 'signature' | 'host' | 'callback', string>>(
      '/ossmgr/api/oss/auth',
    ),
}

type LessonReply = Pick<ClassInfo, 'study_schedule'>
