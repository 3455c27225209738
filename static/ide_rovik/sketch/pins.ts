/**
 * Where the robot's parts are connected, as it was built. The robot of the tests has the same wires, which it knows as
 * bits of the chip's ports: `test/harness/robot-….ts`.
 */
export const pins = {
  infrared: '2',
  motor1Direction: '4',
  motor1Power: '5',
  motor2Power: '6',
  motor2Direction: '7',
  buzzer: '8',
  lightClock: '9',
  lightData: '10',
  faceClock: '11',
  faceData: '12',
  faceSelect: '13',
  trigger: 'A0',
  echo: 'A1',
  line1: 'A2',
  line2: 'A3',
  obstacle1: '3',
  // Reads levels only by its voltage.
  obstacle2: 'A6',
} as const

export type Pin = keyof typeof pins
