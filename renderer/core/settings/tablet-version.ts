/** What the tablet app says of itself in its user agent; undefined when it says nothing. */
export function tabletVersion(userAgent = navigator.userAgent): string | undefined {
  const field = (name: string) => userAgent.split(`${name}:`)[1]?.split(',')[0]?.trim()
  const version = field('软件版本')
  const build = field('编译版本号')
  return version && build && `${version}.${build}`
}
