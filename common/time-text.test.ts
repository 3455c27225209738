/*
 * Tables of inputs and expected results for lengths of time, moments and the reading of time
 * texts.
 */
import { expect, test } from 'vitest'
import { parseTime } from './clock'
import { format, timeFilter } from './time-text'

// 90,061 seconds are 1 day, 1 hour, 1 minute and 1 second.
test.for<[unknown, string, string]>([
  [3725, 'hh:mm:ss', '01:02:05'],
  [3725, 'mm:ss', '02:05'],
  [86400 + 3661, 'd天h时', '1天1时'],
  [86400 + 3661, 'dd hh:mm:ss', '1 01:01:01'],
  ['no number', 'mm:ss', '00:00'],
])('%s seconds as %s', ([seconds, pattern, text]) => expect(timeFilter(seconds, pattern)).toBe(text))

// `format` shows local time while `parseTime` takes a text without a zone as UTC+8, so these rows
// need a system clock in that zone.
test.for<[number | string, string | undefined, string]>([
  [0, 'yyyy', '--'],
  ['2021-03-04 08:05:09', 'yyyy-MM-dd hh:mm:ss', '2021-03-04 08:05:09'],
  ['2021-03-04 18:05:09', 'yy/M/d h:m:s', '21/3/4 18:5:9'],
  [Date.UTC(2021, 2, 4), undefined, ''],
])('%s as %s', ([value, pattern, text]) => expect(format(value, pattern)).toBe(text))

test.for([
  ['2021-03-04', '2021-03-04T00:00:00+08:00'],
  ['2021-03-04 18:30:00', '2021-03-04T18:30:00+08:00'],
  ['2021-03-04T18:30:00+09:00', '2021-03-04T17:30:00+08:00'],
  ['2021-03-04T10:30:00Z', '2021-03-04T18:30:00+08:00'],
])('%s is read as %s', ([text, moment]) => expect(parseTime(text!)).toBe(Date.parse(moment!)))
