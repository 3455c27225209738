import type { Supports } from './support'

/** What the robot senses. */
export const sensorSupport: Supports = {
  // Without an echo the way is free, as far as the sensor hears.
  distance: {
    pins: ['trigger', 'echo'],
    setup: ['pinMode(trigger, OUTPUT);'],
    code: `double distance() {
  digitalWrite(trigger, HIGH);
  delayMicroseconds(10);
  digitalWrite(trigger, LOW);
  unsigned long time = pulseIn(echo, HIGH, 30000);
  return time ? time / 58.0 : 500;
}`,
  },
  lineState: {
    pins: ['line1', 'line2'],
    code: `int lineState() { return digitalRead(line1) * 2 + digitalRead(line2); }`,
  },
  seesObstacle1: {
    pins: ['obstacle1'],
    code: `bool seesObstacle1() { return digitalRead(obstacle1) == LOW; }`,
  },
  seesObstacle2: {
    pins: ['obstacle2'],
    code: `bool seesObstacle2() { return analogRead(obstacle2) < 512; }`,
  },
  readPin: {
    code: `bool readPin(byte pin) {
  pinMode(pin, INPUT);
  return digitalRead(pin);
}`,
  },
  // The time from pulse to pulse tells a start, a repetition, a 1 or a 0; the third of four bytes is the key.
  remote: {
    pins: ['infrared'],
    setup: ['attachInterrupt(digitalPinToInterrupt(infrared), hearRemote, FALLING);'],
    code: `volatile unsigned long remoteBits, remoteStart, remoteLast;
volatile int remoteKey = -1;
void hearRemote() {
  static unsigned long before;
  unsigned long now = micros(), gap = now - before;
  before = now;
  if (gap > 12500 && gap < 15000) remoteBits = 1;
  else if (gap > 10000 && gap < 12500) remoteLast = millis();
  else if (gap < 3000) {
    bool full = remoteBits >> 23 & 1;
    remoteBits = remoteBits << 1 | (gap > 1700);
    if (!full) return;
    remoteKey = remoteBits & 255;
    remoteStart = remoteLast = millis();
    remoteBits = 0;
  }
}
bool remotePressed(int key, bool isLong) {
  noInterrupts();
  bool held = remoteKey == key && millis() - remoteLast < 150 && (!isLong || remoteLast - remoteStart > 500);
  interrupts();
  return held;
}`,
  },
  // The sensor speaks over one line: a short pulse is a 1, a long one a 0.
  temperature: {
    code: `void wirePulse(byte pin, int low, int high) {
  digitalWrite(pin, LOW);
  pinMode(pin, OUTPUT);
  delayMicroseconds(low);
  pinMode(pin, INPUT_PULLUP);
  delayMicroseconds(high);
}
void wireStart(byte pin, byte order) {
  wirePulse(pin, 480, 480);
  for (int sent = 0; sent < 2; sent++)
    for (int i = 0; i < 8; i++)
      if ((sent ? order : 0xCC) >> i & 1) wirePulse(pin, 6, 64); else wirePulse(pin, 60, 10);
}
double temperature(byte pin) {
  wireStart(pin, 0x44);
  delay(750);
  wireStart(pin, 0xBE);
  int value = 0;
  for (int i = 0; i < 16; i++) {
    wirePulse(pin, 3, 10);
    if (digitalRead(pin)) value |= 1 << i;
    delayMicroseconds(50);
  }
  return value / 16.0;
}`,
  },
  bus: {
    // Left alone, the chip would speak ten times as fast as the wires to the sensors bear.
    setup: ['TWSR = 0;', 'TWBR = (F_CPU / 100000 - 16) / 2;'],
    code: `void busStep(byte control) {
  TWCR = control | bit(TWINT) | bit(TWEN);
  unsigned long start = micros();
  while (!(TWCR & bit(TWINT)) && micros() - start < 2000);
}
void busSend(byte value) {
  TWDR = value;
  busStep(0);
}
void busSet(byte device, byte place, byte value) {
  busStep(bit(TWSTA));
  busSend(device << 1);
  busSend(place);
  busSend(value);
  TWCR = bit(TWINT) | bit(TWEN) | bit(TWSTO);
}
void busGet(byte device, byte place, byte *values, int count) {
  busStep(bit(TWSTA));
  busSend(device << 1);
  busSend(place);
  busStep(bit(TWSTA));
  busSend(device << 1 | 1);
  while (count--) {
    busStep(count ? bit(TWEA) : 0);
    *values++ = TWDR;
  }
  TWCR = bit(TWINT) | bit(TWEN) | bit(TWSTO);
}`,
  },
  extensionMode: {
    needs: ['bus'],
    code: `void extensionMode(int mode) {
  if (mode == 1) {
    busSet(0x29, 0x80, 3);
    busSet(0x29, 0x81, 0xF6);
    busSet(0x29, 0x8F, 1);
    delay(30);
  } else busSet(0x68, 0x6B, 0);
}`,
  },
  // An order's bit 5 lets the sensor go on from byte to byte, instead of repeating the first.
  colour: {
    needs: ['bus'],
    code: `int colour() {
  unsigned int parts[4];
  busGet(0x29, 0xB4, (byte *)parts, 8);
  unsigned int red = parts[1], green = parts[2], blue = parts[3];
  if (parts[0] < 200) return 5;
  if (red > green && red > blue) return 1;
  return green > blue ? 2 : 3;
}`,
  },
  // The first three axes are those of the acceleration, the others those of the turning.
  motion: {
    needs: ['bus'],
    code: `double motion(int axis) {
  byte value[2];
  busGet(0x68, axis < 4 ? 0x39 + axis * 2 : 0x3B + axis * 2, value, 2);
  int raw = value[0] << 8 | value[1];
  return axis < 4 ? raw * 1000.0 / 16384 : raw / 131.0;
}`,
  },
}
