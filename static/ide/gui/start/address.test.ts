/*
 * Checks how parameters are read from the addresses of two pages, and how a project file is cut
 * out of one address. Both pages are plain URL objects, set anew in each query case: one in the
 * mocked page module, one as the global location.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { getQueryVariable, projectIdIn } from './address'

/**
 * The mock is moved above the imports, so the object that its factory returns has to exist by
 * then.
 */
const hostPage = vi.hoisted(() => ({ location: {} as URL }))
vi.mock('../page', () => ({ hostPage }))
afterEach(() => void vi.unstubAllGlobals())

test.for([
  ['the host page comes first', '?debug=true', '?debug=false', 'debug', 'true'],
  ['what only our page has', '?a=1', '?homeworkId=42', 'homeworkId', '42'],
  ['whole names only', '?project_id2=7', '?xproject_id=8', 'project_id', ''],
  ['decoded', '?name=%E5%8F%AF%E4%B9%90', '', 'name', '可乐'],
  ['with "=" in it', '?token=ab==&x=1', '', 'token', 'ab=='],
  ['no valid escape', '?token=50%', '', 'token', '50%'],
  ['not behind "#"', '?a=1#?debug=true', '#?debug=true', 'debug', ''],
] as const)('a query parameter: %s', ([, host, own, name, value]) => {
  hostPage.location = new URL(`http://host/${host}`)
  vi.stubGlobal('location', new URL(`http://host/ide${own}`))
  expect(getQueryVariable(name)).toBe(value)
})

// Unlike getQueryVariable, this also finds the parameter behind "#". An empty value gives 0, since
// the pattern needs at least one character.
test.for([
  ['http://a/ide?projectId=http://b/x.sb3?t=%E5&y=1', 'http://b/x.sb3?t=%E5'],
  ['http://a/ide?y=1#/?projectId=http://b/x.sb3', 'http://b/x.sb3'],
  ['http://a/ide?projectId=http%3A%2F%2Fb%2Fx.sb3%3Ft%3D1%26u%3D2&y=1', 'http://b/x.sb3?t=1&u=2'],
  ['http://a/ide?myprojectId=5', 0],
  ['http://a/ide?projectId=&y=1', 0],
  ['http://a/ide', 0],
] as const)('%s names the project %s', ([address, id]) => {
  expect(projectIdIn(address)).toBe(id)
})
