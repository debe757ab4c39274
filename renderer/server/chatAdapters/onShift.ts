/*
 * Turns unchecked server values into records for people on shift, for plain pairs of ID and name,
 * and for menu options. `toIdName` is the gate for the first two: without a usable ID it gives
 * null, and the list functions leave such entries out through `eachOf`. It also reads a person's
 * location, which can therefore be null while the person is kept.
 */
import { photoUrl } from './photoUrl';
import type { IdName, OnShiftPerson, Option } from './records';
import { eachOf, isPayload, numberOrNull, textOrEmpty, timeOrNull, trimmedText } from './valueRules';

export function toIdName(value: unknown): IdName | null {
  const id = isPayload(value) ? numberOrNull(value.id) : null;
  return isPayload(value) && id !== null ? { id, name: textOrEmpty(value.name) } : null;
}

function toOnShiftPerson(value: unknown): OnShiftPerson | null {
  const person = toIdName(value);
  if (!person || !isPayload(value)) return null;
  return {
    ...person,
    avatarUrl: photoUrl(value.avatar_url, value.avatar_updated_at),
    location: toIdName(value.location),
    role: trimmedText(value.role) || null,
    shiftStartsAt: timeOrNull(value.shift_starts_at),
    shiftEndsAt: timeOrNull(value.shift_ends_at),
    shiftTimeZone: trimmedText(value.shift_time_zone) || null,
  };
}

export const toOnShiftList = (list: unknown): OnShiftPerson[] => eachOf(list, toOnShiftPerson);
export const toIdNameList = (list: unknown): IdName[] => eachOf(list, toIdName);

/**
 * Returns the options of a menu without duplicates. If the server has sent no `options`, creates them from the names in
 * `texts`.
 */
export function toOptionList(options?: unknown, texts?: unknown): Option[] {
  const byValue = new Map<string, Option>();
  const add = (value: unknown, label: unknown) => {
    const key = trimmedText(value);
    // The first entry with a value wins. For ' a ' without a label and then 'a' labelled "Again",
    // one option stays, with 'a' as value and label.
    if (key && !byValue.has(key)) byValue.set(key, { value: key, label: trimmedText(label) || key });
  };
  // An empty `options` array counts as sent, so `texts` is then ignored and the menu stays empty.
  if (Array.isArray(options)) {
    for (const option of options) if (isPayload(option)) add(option.value, option.label);
  } else if (Array.isArray(texts)) {
    for (const text of texts) add(text, text);
  }
  return [...byValue.values()];
}
