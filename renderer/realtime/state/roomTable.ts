/**
 * A table by room ID for data that changes often. Changing a plain object copies it, which takes milliseconds for each
 * event with thousands of rooms. Here, each digit of the ID leads to a smaller object, and only these are copied.
 */
export interface RoomTable<Value> {
  value?: Value;
  next?: Record<string, RoomTable<Value>>;
}

export function roomEntry<Value>(table: RoomTable<Value>, roomId: unknown): Value | undefined {
  let place: RoomTable<Value> | undefined = table;
  for (const digit of String(roomId)) {
    place = place?.next?.[digit];
    if (!place) return undefined;
  }
  return place?.value;
}

/** Changes the table in place, which is allowed only in a reducer. */
export function setRoomEntry<Value>(table: RoomTable<Value>, roomId: unknown, value: Value): void {
  let place = table;
  for (const digit of String(roomId)) {
    place.next ??= {};
    place.next[digit] ??= {};
    place = place.next[digit];
  }
  place.value = value;
}
