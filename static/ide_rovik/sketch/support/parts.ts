/*
 * Holds the C++ that drives lights, buzzer and motors and reads numbers from Bluetooth. The lights
 * form a chain that is always sent as a whole, so `lights` remembers both colours and changing one
 * resends the other unchanged; number 0 changes both. Both motors share `motor`, which takes the
 * direction from the sign and limits the power: -300 runs backwards at 255. Receiving starts with
 * `hearsNumber`, which skips to the next digit, so `command` keeps its old value when nothing has
 * come.
 */
import type { Supports } from './support'

/**
 * Sending and receiving share these lines, so both work at the same speed. `parseInt` waits for
 * further digits until the timeout; 20 ms instead of the usual second keeps the robot's program
 * from stalling after each number.
 */
const bluetooth = ['Serial.begin(9600);', 'Serial.setTimeout(20);']

/** The robot's lights, buzzer, motors and Bluetooth module. */
export const partSupport: Supports = {
  // Each light takes its brightness, blue, green and red, after four empty bytes and before four full ones.
  light: {
    pins: ['lightClock', 'lightData'],
    setup: ['pinMode(lightClock, OUTPUT);', 'pinMode(lightData, OUTPUT);'],
    code: `byte lights[2][3];
void lightByte(byte value) { shiftOut(lightData, lightClock, MSBFIRST, value); }
void light(int number, double red, double green, double blue) {
  for (int i = 0; i < 4; i++) lightByte(0);
  for (int i = 0; i < 2; i++) {
    if (number == 0 || number == i + 1) {
      lights[i][0] = constrain(blue, 0, 255);
      lights[i][1] = constrain(green, 0, 255);
      lights[i][2] = constrain(red, 0, 255);
    }
    lightByte(255);
    for (int part = 0; part < 3; part++) lightByte(lights[i][part]);
  }
  for (int i = 0; i < 4; i++) lightByte(255);
}`,
  },
  lightColour: {
    needs: ['light'],
    code: `void lightColour(int number, long colour) {
  light(number, colour >> 16 & 255, colour >> 8 & 255, colour & 255);
}`,
  },
  // 0 Hz is a rest.
  play: {
    pins: ['buzzer'],
    code: `void play(double hertz, double milliseconds) {
  if (milliseconds > 0) {
    if (hertz >= 1) tone(buzzer, hertz);
    delay(milliseconds);
  }
  noTone(buzzer);
}`,
  },
  motor1: {
    needs: ['motor'],
    pins: ['motor1Direction', 'motor1Power'],
    code: `void motor1(double speed) { motor(motor1Direction, motor1Power, speed); }`,
  },
  motor2: {
    needs: ['motor'],
    pins: ['motor2Direction', 'motor2Power'],
    code: `void motor2(double speed) { motor(motor2Direction, motor2Power, speed); }`,
  },
  motor: {
    code: `void motor(byte direction, byte power, double speed) {
  pinMode(direction, OUTPUT);
  digitalWrite(direction, speed < 0);
  analogWrite(power, constrain(fabs(speed), 0, 255));
}`,
  },
  bluetooth: { setup: bluetooth },
  // What stands between numbers must not be waited for.
  hearsNumber: {
    setup: bluetooth,
    code: `bool hearsNumber() {
  while (Serial.available() && !isDigit(Serial.peek())) Serial.read();
  return Serial.available();
}`,
  },
  // A command holds until the next one comes.
  command: {
    needs: ['hearsNumber'],
    code: `int command = 0;
void receiveCommand() { if (hearsNumber()) command = Serial.parseInt(); }`,
  },
  receiveLight: {
    needs: ['light', 'hearsNumber'],
    code: `void receiveLight() {
  if (!hearsNumber()) return;
  int red = Serial.parseInt();
  int green = Serial.parseInt();
  int blue = Serial.parseInt();
  light(0, red, green, blue);
}`,
  },
}
