import type { Supports } from './support'

/** How numbers and texts behave in blocks. */
export const valueSupport: Supports = {
  wait: {
    code: `void wait(double seconds) {
  if (seconds > 0) delay(seconds * 1000);
}`,
  },
  // At most seven digits are sure. Whole numbers keep all of theirs as long as they are counted one by one.
  toText: {
    needs: ['withoutZeros'],
    code: `String toText(double value) {
  if (isnan(value)) return "NaN";
  if (isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
  double size = fabs(value);
  if (size < 2147483648.0 && size == floor(size)) return String((long)value);
  if (size < 2147483648.0) {
    byte decimals = 6;
    for (double ten = 10; size >= ten; ten *= 10) decimals--;
    return decimals ? withoutZeros(String(value, decimals)) : String(value, 0);
  }
  char digits[16];
  String text = dtostre(value, digits, 6, 0);
  int zeros = atoi(digits + text.indexOf('e') + 1) - 6;
  text.remove(text.indexOf('e'));
  if (zeros > 14) return withoutZeros(text) + "e+" + (zeros + 6);
  text.remove(text.indexOf('.'), 1);
  while (zeros--) text += '0';
  return text;
}`,
  },
  withoutZeros: {
    code: `String withoutZeros(String text) {
  while (text.endsWith("0")) text.remove(text.length() - 1);
  if (text.endsWith(".")) text.remove(text.length() - 1);
  return text == "-0" ? "0" : text;
}`,
  },
  // A text for which no memory is left is null, and takes the place of nothing.
  Value: {
    needs: ['toText'],
    types: `struct Value {
  enum : byte { number, condition, text } kind;
  union { double amount; char *letters; };
  Value(double value = 0) : kind(number), amount(value) {}
  Value(int value) : Value((double)value) {}
  Value(long value) : Value((double)value) {}
  Value(bool value) : kind(condition), amount(value) {}
  Value(const char *value) : kind(text), letters(value ? strdup(value) : 0) {}
  Value(const String &value) : Value(value.c_str()) {}
  Value(const Value &other) : Value() { *this = other; }
  ~Value() { if (kind == text) free(letters); }
  Value &operator=(const Value &other) {
    char *copy = other.kind == text && other.letters ? strdup(other.letters) : 0;
    if (other.kind == text && !copy) return *this;
    if (kind == text) free(letters);
    kind = other.kind;
    if (copy) letters = copy; else amount = other.amount;
    return *this;
  }
};`,
    code: `String toText(const Value &value) {
  if (value.kind == Value::text) return value.letters;
  if (value.kind == Value::condition) return value.amount ? "true" : "false";
  return toText(value.amount);
}
double readNumber(const Value &value) {
  if (value.kind != Value::text) return value.amount;
  const char *text = value.letters;
  if (!text || text[strspn(text, " +-.0123456789eE")]) return NAN;
  char *end;
  double read = strtod(text, &end);
  bool isNumber = end != text;
  while (*end == ' ') end++;
  return isNumber && !*end ? read : NAN;
}`,
  },
  toNumber: {
    needs: ['Value'],
    code: `double toNumber(const Value &value) {
  double read = readNumber(value);
  return isnan(read) ? 0 : read;
}`,
  },
  // Texts in any letter case, unless both read as numbers.
  compare: {
    needs: ['Value'],
    code: `double compare(const Value &first, const Value &second) {
  double one = readNumber(first), two = readNumber(second);
  if (!isnan(one) && !isnan(two)) return one == two ? 0 : one - two;
  return strcasecmp(toText(first).c_str(), toText(second).c_str());
}`,
  },
  contains: {
    code: `bool contains(String text, String part) {
  text.toLowerCase();
  part.toLowerCase();
  return strstr(text.c_str(), part.c_str());
}`,
  },
  nearest: {
    code: `double nearest(double value) {
  double whole = floor(value);
  return value - whole < 0.5 ? whole : whole + 1;
}`,
  },
  // Whole powers come out exactly.
  power: {
    code: `double power(double base, double exponent) {
  if (exponent != floor(exponent) || fabs(exponent) > 200) return pow(base, exponent);
  double result = 1;
  for (int left = fabs(exponent); left; left /= 2, base *= base) if (left % 2) result *= base;
  return exponent < 0 ? 1 / result : result;
}`,
  },
  // Without the noise of binary fractions: the sine of 180 degrees is 0.
  tidy: {
    needs: ['nearest'],
    code: `double tidy(double value) { return nearest(value * 1e6) / 1e6; }`,
  },
  tangent: {
    needs: ['tidy'],
    code: `double tangent(double angle) {
  double across = tidy(cos(radians(angle)));
  return across ? tidy(tan(radians(angle))) : tidy(sin(radians(angle))) / across;
}`,
  },
  randomNumber: {
    setup: ['randomSeed(analogRead(A7) * 31 + micros());'],
    code: `double randomNumber(double from, double to) {
  if (from > to) return randomNumber(to, from);
  if (from == floor(from) && to == floor(to)) return from + random(to - from + 1);
  return from + (to - from) * random(10001) / 10000;
}`,
  },
  modulo: {
    code: `double modulo(double value, double divisor) {
  double rest = fmod(value, divisor);
  return rest && (rest < 0) != (divisor < 0) ? rest + divisor : rest;
}`,
  },
  // A Chinese character takes several bytes, of which only the first begins otherwise than with the bits 10.
  countLetters: {
    code: `int countLetters(const String &text) {
  int count = 0;
  for (const char *at = text.c_str(); *at; at++) count += (*at & 0xC0) != 0x80;
  return count;
}`,
  },
  letterOf: {
    code: `String letterOf(double place, const String &text) {
  String letter;
  long number = place;
  for (const char *at = text.c_str(); *at; at++) {
    if ((*at & 0xC0) != 0x80) number--;
    if (number == 0) letter += *at;
  }
  return letter;
}`,
  },
}
