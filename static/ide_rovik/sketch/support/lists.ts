import type { Supports } from './support'

/** Lists, which grow item by item as far as the memory allows. */
export const listSupport: Supports = {
  // An item for which there is no room is left out; texts of the moment keep some memory.
  List: {
    needs: ['Value'],
    types: `struct Item { Value value; Item *next; };
struct List {
  Item *first = 0;
  int length = 0;
  bool has(double place) const { return place >= 1 && place < length + 1; }
  Item *const *at(int place) const {
    Item *const *link = &first;
    while (--place) link = &(*link)->next;
    return link;
  }
  Value get(double place) const { return has(place) ? (*at(place))->value : Value(""); }
  void set(double place, const Value &item) { if (has(place)) (*at(place))->value = item; }
  void add(const Value &item) { insert(length + 1, item); }
  void insert(double place, const Value &item) {
    if (!(place >= 1 && place < length + 2)) return;
    size_t margin = __malloc_margin;
    __malloc_margin = 400;
    Item *added = (Item *)calloc(1, sizeof(Item));
    if (added) added->value = item;
    __malloc_margin = margin;
    if (!added || added->value.kind != item.kind) return free(added);
    Item **link = (Item **)at(place);
    added->next = *link;
    *link = added;
    length++;
  }
  void remove(double place) {
    if (!has(place)) return;
    Item **link = (Item **)at(place), *old = *link;
    *link = old->next;
    delete old;
    length--;
  }
  void clear() { while (length) remove(1); }
};`,
  },
  placeOf: {
    needs: ['List', 'compare'],
    code: `int placeOf(const Value &item, const List &list) {
  int place = 1;
  for (Item *next = list.first; next; next = next->next, place++) if (compare(next->value, item) == 0) return place;
  return 0;
}`,
  },
  // Single letters stand close together.
  listText: {
    needs: ['List', 'countLetters'],
    code: `String listText(const List &list) {
  bool areLetters = true;
  for (Item *next = list.first; next; next = next->next)
    areLetters = areLetters && next->value.kind == Value::text && countLetters(next->value.letters) == 1;
  String text;
  for (Item *next = list.first; next; next = next->next) {
    if (!areLetters && next != list.first) text += ' ';
    text += toText(next->value);
  }
  return text;
}`,
  },
}
