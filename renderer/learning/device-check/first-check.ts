const key = 'firstCheckDevice'

/** Whether a check has been handed in from this computer; the Python class page reads the key too. */
export const firstCheck = {
  isDue: () => localStorage.getItem(key) === null,
  over: () => localStorage.setItem(key, '1'),
}
