/** The side panel lies over the right edge of the IDE, which then shows nothing of its own there. */
export function coverIde(isCovered: boolean): void {
  const page = document.querySelector<HTMLIFrameElement>('#ideIframe')?.contentDocument
  page?.documentElement.style.setProperty('--ide-covered', isCovered ? '340px' : '0px')
}
