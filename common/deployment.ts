/**
 * Where the school's services are. The defaults are those of the local service; a deployment overrides them by
 * `deployment.json` in an installation and in the user-data folder, or by environment variables, and the shell hands
 * the result to every page as the global `tavomiDeployment`.
 */
export interface Deployment {
  /** Origin of the REST API. */
  apiOrigin: string
  /** Origin of the school's web site, which also serves the online class pages. */
  siteOrigin: string
  /** Origin of the web site for phones, where there is one. */
  mobileOrigin?: string | undefined
  /** Origin of the assets of the block IDE. */
  assetsOrigin: string
  /** Origin of the socket of live classes, for the real service and for its test environment. */
  classOrigin: string
  testClassOrigin: string
  /** Origin of the messages between the people of a class. */
  messagingOrigin: string
  /** Origin of the rooms in which the people of a class see and hear each other. */
  mediaOrigin: string
  /** Address of the list of students on whose computers the desktop's own sound and picture fail. */
  mediaDisabledList: string
  /** What helps two of them behind routers to a connection, in the browser's own words: `{ urls, username, … }`. */
  iceServers: RTCIceServer[]
  /** Address of the log store's track endpoint. Takes no login token. */
  logStore: string
  /** Host that object-storage addresses are mapped to; empty: the storage's own host. */
  storageOrigin: string
  /** Hosts of the school's content, each with the storage behind it, which is asked when the host fails. */
  contentHosts: { content: string; storage: string }[]
  /** Folder of the application packages, and its mirror; the page packages lie in `updatePackets/` below. */
  packages: string
  sparePackages: string
  /** Further origins that the pages may reach through the relay. */
  relayOrigins: string[]
  /** Where reports of crashes go, with the key that the error-reporting service wants; empty: nowhere. */
  errorReports: string
  /** Captcha before an SMS code. Without an id, a small box of our own takes its place. */
  captchaAppId: string
  captchaScript: string
  /** Browser monitoring; off without an id. */
  monitoringAppId: string
  monitoringScript: string
  monitoringCollector: string
  /** Patterns of request addresses that it leaves out, such as waiting connections. */
  monitoringIgnored: string[]
  /** Web analytics; off without a script. */
  analyticsScript: string
  /** Address that opens the tablet app's page in the tablet's store. */
  tabletStore: string
  /** Login tokens that may only look at projects, for the real service and for its test environment. */
  previewToken: string
  testPreviewToken: string
  /** Addresses of the pictures that the teacher's client shows for Python and robot works. */
  pythonCover: string
  robotCover: string
  /** Page of an outside service that asks the family how a trial lesson was. */
  trialSurvey: string
  /** Telephone number of the school's staff. */
  supportPhone: string
  /** Folder of the final exam's paper and pictures, and the exam's title. */
  examFiles: string
  examTitle: string
  /** Id of the phone program that shows students' works. */
  phoneProgram: string
  /** Settings that only the block IDE reads, such as the address of the map service. */
  ide?: Record<string, string>
  /** Settings that only the portal reads: its pictures, film and downloads (`renderer/core/portal-settings.ts`). */
  portal?: Record<string, string>
}

/**
 * Every service at one origin, as the local service offers them. Settings without a value stand here, too: a variable
 * can change what has a place.
 */
export function deploymentAt(origin = 'http://127.0.0.1:8610'): Deployment {
  return {
    apiOrigin: origin,
    siteOrigin: origin,
    mobileOrigin: undefined,
    assetsOrigin: origin,
    classOrigin: origin,
    testClassOrigin: origin,
    messagingOrigin: origin,
    mediaOrigin: origin,
    mediaDisabledList: `${origin}/client-config/trtc_native_disable_list.json`,
    iceServers: [],
    logStore: `${origin}/log-store/track`,
    storageOrigin: `${origin}/storage`,
    contentHosts: [],
    packages: `${origin}/ide/package`,
    sparePackages: `${origin}/mirror/ide/package`,
    relayOrigins: [],
    errorReports: `${origin}/error-reports`,
    captchaAppId: '',
    captchaScript: '',
    monitoringAppId: '',
    monitoringScript: '',
    monitoringCollector: '',
    monitoringIgnored: ['polling'],
    analyticsScript: '',
    tabletStore: '',
    previewToken: '',
    testPreviewToken: '',
    pythonCover: `${origin}/works/python.svg`,
    robotCover: `${origin}/works/robot.svg`,
    trialSurvey: `${origin}/survey/trial.html`,
    supportPhone: '400-000-0000',
    examFiles: `${origin}/exam`,
    examTitle: '图形编程启蒙 L1 期末考试',
    phoneProgram: '',
    ide: { mapLoader: `${origin}/map/maps` },
    portal: {},
  }
}

export const localDeployment = deploymentAt()

interface ShellGlobals {
  tavomiDeployment?: Deployment
  /** The page can reach the school's hosts through the page server. */
  tavomiRelay?: boolean
}

/**
 * What the shell has put into this page before its first line. A frame misses it when something touched its window
 * before its page arrived; then it has what the page around it has.
 */
export function shellGlobals(
  page: ShellGlobals & { parent?: ShellGlobals } = globalThis as object,
): ShellGlobals {
  if (page.tavomiDeployment || !page.parent || page.parent === page) return page
  try {
    return shellGlobals(page.parent)
  } catch {
    // A page of another origin.
    return page
  }
}

export function deployment(): Deployment {
  return shellGlobals().tavomiDeployment ?? localDeployment
}

/** Where the school keeps files for everybody, and the storage behind it. */
export function publicFiles(): Deployment['contentHosts'][number] {
  const { contentHosts, siteOrigin } = deployment()
  return contentHosts[0] ?? { content: siteOrigin, storage: siteOrigin }
}

/** The origins that belong to the school: the relay forwards to them, and only they may see the login token. */
export function schoolOrigins(settings: Deployment = deployment()): string[] {
  const addresses = [
    settings.apiOrigin,
    settings.siteOrigin,
    settings.assetsOrigin,
    settings.classOrigin,
    settings.testClassOrigin,
    settings.messagingOrigin,
    settings.mediaOrigin,
    settings.mediaDisabledList,
    settings.logStore,
    settings.storageOrigin,
    ...settings.contentHosts.flatMap(({ content, storage }) => [content, storage]),
    ...settings.relayOrigins,
  ]
  return [...new Set(addresses.filter(Boolean).map(address => new URL(address).origin))]
}

/** Base address of the service's API. The sandbox, on which the school tries things out, has one of its own. */
export function apiBase(inSandbox: boolean): string {
  const { apiOrigin, siteOrigin } = deployment()
  return inSandbox ? `${siteOrigin}/api/v1` : `${apiOrigin}/v1`
}
