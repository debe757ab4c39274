/**
 * A table by room ID that can be changed fast even with thousands of rooms. Each digit of the ID leads to a smaller
 * object, so a change copies only a few small objects instead of a large one.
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
