/*
 * Describes the blocks of the location category; their dropdowns write out the message ids,
 * because `options` could not derive one such as LOCATION_SETSCALE1 from "scale1".
 */
import { dropdown, number, rowsOf } from './row'

const row = rowsOf('location')

/**
 * location_setpoint takes nothing and location_set_point takes four numbers: the underscore alone
 * tells them apart, in the opcode and in the message id. Argument names such as "info" and "scale"
 * must keep their small letters, since project files store them.
 */
export const locationRows = [
  row('location_whenlocationsuc', 'hat'),
  row('location_whenlocationerr', 'hat'),
  row('location_startlocation', 'stack'),
  row(
    'location_getlocationinfo',
    'text',
    dropdown('info', [
      { text: 'LOCATION_GETLONGITUDE', value: 'longitude' },
      { text: 'LOCATION_GETLATITUDE', value: 'latitude' },
      { text: 'LOCATION_ADDRESS', value: 'address' },
    ]),
  ),
  row(
    'location_setscale',
    'stack',
    dropdown('scale', [
      { text: 'LOCATION_SETSCALE1', value: 'scale1' },
      { text: 'LOCATION_SETSCALE2', value: 'scale2' },
      { text: 'LOCATION_SETSCALE3', value: 'scale3' },
    ]),
  ),
  row('location_setpoint', 'stack'),
  row(
    'location_set_point',
    'stack',
    number('LATITUDE', 0),
    number('LONGITUDE', 0),
    number('X', 0),
    number('Y', 0),
  ),
  {
    ...row(
      'location_inputtransformation',
      'text',
      number('location', 0),
      dropdown('menu', [
        { text: 'LOCATION_LONGITUDE_TO_X', value: 'longitudex' },
        { text: 'LOCATION_LATITUDE_TO_Y', value: 'latitudey' },
      ]),
    ),
    message: ['LOCATION_INPUTTRANSFORMATION'],
  },
] as const
