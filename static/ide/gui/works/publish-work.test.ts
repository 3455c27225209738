/*
 * Runs the publish and share flows against faked saves, a faked QR request and a faked page. Each
 * test spoils a step or changes where the page runs, then checks the text for the student, the
 * loading layer and the answer. The flows ask the layers whether something is loading, so that
 * state is derived from the calls of handleLoading.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { IdeSession } from '../session/session'
import { publishWork, shareWork } from './publish-work'

const page = vi.hoisted(() => ({
  idePage: {},
  hostPage: { classInfo: { inClass: true }, location: { assign: vi.fn() } },
}))
vi.mock('../page', () => page)
vi.mock('../kit/device', () => ({ isIpad: false, isQApp: false }))
const saves = vi.hoisted(() => ({ saveProject: vi.fn(), saveForPublish: vi.fn(), publishProject: vi.fn() }))
vi.mock('./save-records', () => saves)

const getCommunityUserQrCode = vi.fn()
/**
 * Loading is whatever handleLoading was last told. Without this link the guard against a second
 * press would never see the first; clearing the mocks before each test sets it back to false.
 */
const layers = { get: () => ({ loading: handleLoading.mock.lastCall?.[0] ?? false }) }
const handleLoading = vi.fn()
const dispatch = vi.fn()
const published = vi.fn()
const session = {
  vm: { runtime: { setProjectName() {} } },
  api: { getCommunityUserQrCode },
  layers,
  handleLoading,
  store: { dispatch, getState: () => ({ scratchGui: { project: { sample: { classWork: true } } } }) },
  openWork: { current: () => ({}), adopt() {} },
  endpoints: { projectDetail: 'http://site/works?id=' },
} as unknown as IdeSession
const texts = { name: 'a', description: 'b', operation_guide: 'c' }

beforeEach(() => {
  vi.clearAllMocks()
  page.hostPage.classInfo.inClass = true
  for (const save of [saves.saveProject, saves.saveForPublish])
    save.mockResolvedValue({ project: { id: '5' } })
  // The program's id, 8, differs from the saved project's, 5, so the address checked in the last
  // test shows which one was used.
  saves.publishProject.mockResolvedValue({ program: { id: 8 } })
  getCommunityUserQrCode.mockResolvedValue({ code: 0, data: { url: 'picture' } })
})

const refused = () => getCommunityUserQrCode.mockResolvedValue({ code: 1, message: 'no' })
const broken = (step: typeof getCommunityUserQrCode) => () => step.mockRejectedValue(new Error('down'))

// In each row: the step, how often published is called, how to break publishing and its text, then
// the same for sharing. The dialog closes (1) only when the failure comes after publishProject has
// succeeded, that is, at the QR picture.
test.for([
  ['save', 0, broken(saves.saveForPublish), '保存失败', broken(saves.saveProject), '保存失败'],
  ['publishing', 0, broken(saves.publishProject), '发布失败', broken(saves.publishProject), '保存失败'],
  ['answer', 1, refused, '二维码生成失败', refused, '二维码生成失败'],
  [
    'picture',
    1,
    broken(getCommunityUserQrCode),
    '生成二维码失败',
    broken(getCommunityUserQrCode),
    '二维码生成失败',
  ],
] as const)(
  'what the student reads when the %s fails',
  async ([, dialogCloses, spoil, told, spoilShare, toldOnShare]) => {
    const showResult = vi.fn()
    spoil()
    expect(await publishWork(session, texts, showResult, published)).toBeUndefined()
    expect(showResult.mock.calls).toEqual([[told, false]])
    expect(published, 'the dialog stays until the texts have arrived').toHaveBeenCalledTimes(dialogCloses)
    // What spoil broke stays broken; this adds the step that sharing uses. Sharing saves through
    // saveProject, not saveForPublish, so the first row needs another one.
    spoilShare()
    expect(await shareWork(session, showResult)).toBeUndefined()
    expect(showResult).toHaveBeenLastCalledWith(toldOnShare, false)
    expect(handleLoading).toHaveBeenLastCalledWith(false)
  },
)

test('two presses publish once', async () => {
  const press = () => publishWork(session, texts, vi.fn(), published)
  // The first press sets loading before its first await, so the second, made in the same turn,
  // finds it set and answers undefined without saving.
  expect(await Promise.all([press(), press()])).toEqual(['picture', undefined])
  expect(saves.saveForPublish).toHaveBeenCalledOnce()
})

test('on the web site the student goes to the published work', async () => {
  expect(await publishWork(session, texts, vi.fn(), published)).toBe('picture')
  // classWork was in the sample before and must survive; the name is not kept there.
  const sample = { classWork: true, description: 'b', operation_guide: 'c' }
  expect(dispatch.mock.lastCall![0].payload, 'the dialog opens with these texts again').toEqual({ sample })
  expect(page.hostPage.location.assign).not.toHaveBeenCalled()
  // Outside class, and on neither of the two devices, no QR picture is made: the answer is
  // undefined and the page moves on to the work.
  page.hostPage.classInfo.inClass = false
  const showResult = vi.fn()
  expect(await publishWork(session, texts, showResult, published)).toBeUndefined()
  expect(showResult.mock.calls).toEqual([['发布成功', true]])
  expect(page.hostPage.location.assign).toHaveBeenCalledWith('http://site/works?id=8')
})
