import type { Supports } from './support'

/** How numbers, texts and lists behave in blocks. */
export const valueSupport: Supports = {
  wait: {
    code: `void wait(double seconds) {
  if (seconds > 0) delay(seconds * 1000);
}`,
  },
  toText: {
    code: `String toText(double value) {
  char large[16];
  if (!(fabs(value) < 1e12)) return dtostre(value, large, 6, 0);
  String text = String(value, 4);
  while (text.endsWith("0")) text.remove(text.length() - 1);
  if (text.endsWith(".")) text.remove(text.length() - 1);
  return text == "-0" ? "0" : text;
}`,
  },
  isNumber: {
    code: `bool isNumber(const String &text) {
  char *end;
  strtod(text.c_str(), &end);
  return text.length() && !*end;
}`,
  },
  toNumber: {
    needs: ['isNumber'],
    code: `double toNumber(const String &text) {
  return isNumber(text) ? strtod(text.c_str(), 0) : 0;
}`,
  },
  compareTexts: {
    needs: ['toNumber'],
    code: `double compareTexts(const String &first, const String &second) {
  if (isNumber(first) && isNumber(second)) return toNumber(first) - toNumber(second);
  return strcasecmp(first.c_str(), second.c_str());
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
    code: `String letterOf(long number, const String &text) {
  String letter;
  for (const char *at = text.c_str(); *at; at++) {
    if ((*at & 0xC0) != 0x80) number--;
    if (number == 0) letter += *at;
  }
  return letter;
}`,
  },
  List: {
    code: `template <class Item> struct List {
  Item items[24];
  int length = 0;
  bool has(long place) const { return place >= 1 && place <= length; }
  Item get(long place) const { return has(place) ? items[place - 1] : Item(); }
  void set(long place, const Item &item) { if (has(place)) items[place - 1] = item; }
  void add(const Item &item) { insert(length + 1, item); }
  void insert(long place, const Item &item) {
    if (place < 1 || place > length + 1 || length == 24) return;
    for (int next = length++; next >= place; next--) items[next] = items[next - 1];
    items[place - 1] = item;
  }
  void remove(long place) {
    if (!has(place)) return;
    for (length--; place <= length; place++) items[place - 1] = items[place];
  }
};`,
  },
  placeOf: {
    needs: ['List', 'compareTexts'],
    code: `bool same(double first, double second) { return first == second; }
bool same(const String &first, const String &second) { return compareTexts(first, second) == 0; }
template <class Item> int placeOf(const Item &item, const List<Item> &list) {
  for (int place = 1; place <= list.length; place++) if (same(list.get(place), item)) return place;
  return 0;
}`,
  },
  listText: {
    needs: ['List', 'toText'],
    code: `String toText(const String &text) { return text; }
template <class Item> String listText(const List<Item> &list) {
  String text;
  for (int place = 1; place <= list.length; place++) text += (place > 1 ? " " : "") + toText(list.get(place));
  return text;
}`,
  },
}
