/** The class client's own version, apart from the application's: in logs, reports and request headers. */
export const clientVersion = '1.46.2'
