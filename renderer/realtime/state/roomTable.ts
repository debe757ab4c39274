/**
 * A table by room for what events change all day. Changing a plain record copies it, and with thousands of rooms that
 * takes milliseconds an event; here the digits of a room's id lead through small records, and only those are copied.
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

/** Changes the table in place: for reducers, which work on a draft. */
export function setRoomEntry<Value>(table: RoomTable<Value>, roomId: unknown, value: Value): void {
  let place = table;
  for (const digit of String(roomId)) {
    place.next ??= {};
    place.next[digit] ??= {};
    place = place.next[digit];
  }
  place.value = value;
}
