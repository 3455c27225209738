/*
 * Holds the C++ for drawing dots, texts, times and patterns on the face. All drawing goes through
 * `dot`, which sets bits in `face`, one byte for each column, and `showFace` then shifts that
 * picture out to the lights. `showText` also notes in `shown` which text last wrote a column,
 * marked by its clamped x plus 101, so 0 means none. A new text at the same x first clears just
 * those columns. That is why `showTime` can write hours at 0 (mark 101) and minutes at 9 (mark
 * 110) without one wiping out the other.
 */
import { digitWidth, face } from '../../blocks/face'
import type { Supports } from './support'

/** Three lights wide and five high: one octal digit for each row, from the top. */
const letters: Record<string, string> = {
  0: '75557',
  1: '26227',
  2: '71747',
  3: '71717',
  4: '55711',
  5: '74717',
  6: '74757',
  7: '71222',
  8: '75757',
  9: '75717',
  A: '25755',
  B: '65656',
  C: '34443',
  D: '65556',
  E: '74647',
  F: '74644',
  G: '34553',
  H: '55755',
  I: '72227',
  J: '11152',
  K: '55655',
  L: '44447',
  M: '57755',
  N: '65555',
  O: '25552',
  P: '65644',
  Q: '25563',
  R: '65655',
  S: '34216',
  T: '72222',
  U: '55557',
  V: '55552',
  W: '55775',
  X: '55255',
  Y: '55222',
  Z: '71247',
  '-': '00700',
  '+': '02720',
  '.': '00002',
  ':': '02020',
  '!': '22202',
  '?': '61202',
  '=': '07070',
}
/**
 * These sizes are written into the C++, where columns must be a multiple of 8, and rows at most 8
 * as a column is one byte. The letters above go there as two lists in the same order, so each key
 * must be a single character: its position in the string finds its shape. A leading 0 makes the
 * shape octal, 15 bits with the top left light at bit 14. For "0", 075557, the second row is 5,
 * binary 101, so its outer two lights are on.
 */
const { columns, rows } = face

/** The face is a row of squares of eight by eight lights, which take their columns one by one. */
export const faceSupport: Supports = {
  dot: {
    pins: ['faceClock', 'faceData', 'faceSelect'],
    setup: ['startFace();'],
    code: `byte face[${columns}];
void showFace() {
  for (byte column = 0; column < 8; column++) {
    digitalWrite(faceSelect, LOW);
    for (int x = column; x < ${columns}; x += 8) {
      shiftOut(faceData, faceClock, MSBFIRST, column + 1);
      shiftOut(faceData, faceClock, MSBFIRST, face[x]);
    }
    digitalWrite(faceSelect, HIGH);
  }
}
void faceSetting(byte place, byte value) {
  digitalWrite(faceSelect, LOW);
  for (int square = 0; square < ${columns / 8}; square++) {
    shiftOut(faceData, faceClock, MSBFIRST, place);
    shiftOut(faceData, faceClock, MSBFIRST, value);
  }
  digitalWrite(faceSelect, HIGH);
}
void startFace() {
  pinMode(faceClock, OUTPUT);
  pinMode(faceData, OUTPUT);
  pinMode(faceSelect, OUTPUT);
  faceSetting(15, 0);
  faceSetting(9, 0);
  faceSetting(10, 4);
  faceSetting(11, 7);
  faceSetting(12, 1);
  showFace();
}
void dot(int x, int y, bool on) {
  if (x >= 0 && x < ${columns} && y >= 0 && y < ${rows}) bitWrite(face[x], y, on);
}`,
  },
  // What was shown from this column on goes away, and nothing else.
  showText: {
    needs: ['dot'],
    code: `const char letters[] PROGMEM = "${Object.keys(letters).join('')}";
const unsigned int shapes[] PROGMEM = {${Object.values(letters).map(shape => `0${shape}`)}};
struct { byte text; char row; } shown[${columns}];
void showText(int x, int y, const String &text) {
  byte name = constrain(x, -100, 100) + 101;
  for (int column = 0; column < ${columns}; column++) {
    if (shown[column].text != name) continue;
    shown[column].text = 0;
    for (int row = 0; row < 5; row++) dot(column, shown[column].row + row, false);
  }
  for (unsigned int i = 0; i < text.length(); i++) {
    if ((text[i] & 0xC0) == 0x80) continue;
    const char *found = text[i] > ' ' ? strchr_P(letters, toupper(text[i])) : 0;
    if (!found) found = strchr_P(letters, '?');
    unsigned int shape = text[i] == ' ' ? 0 : pgm_read_word(shapes + (found - letters));
    for (int column = 0; column < ${digitWidth}; column++, x++) {
      if (x < 0 || x >= ${columns}) continue;
      shown[x] = {name, (char)y};
      for (int row = 0; row < 5; row++) dot(x, y + row, column < 3 && shape >> (14 - row * 3 - column) & 1);
    }
  }
  showFace();
}`,
  },
  showTime: {
    needs: ['showText'],
    code: `void showTime(int hour, int minute) {
  char digits[3];
  snprintf(digits, 3, "%02d", abs(hour) % 100);
  showText(0, 1, digits);
  snprintf(digits, 3, "%02d", abs(minute) % 100);
  showText(9, 1, digits);
  dot(8, 2, true);
  dot(8, 4, true);
  showFace();
}`,
  },
  showPattern: {
    needs: ['dot'],
    code: `void showPattern(int x, int y, const char *pattern) {
  for (int i = 0; i < 25 && pattern[i]; i++) dot(x + i % 5, y + i / 5, pattern[i] == '1');
  showFace();
}`,
  },
}
