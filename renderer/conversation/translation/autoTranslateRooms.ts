/**
 * Keys in local storage. `ROOMS` contains the rooms that are translated automatically, and `DISMISSED` those for which
 * the user has declined automatic translation.
 */
const ROOMS = 'autoTranslateRooms';
const DISMISSED = 'autoTranslateSuggestDismissed';

type RoomId = string | number | null | undefined;
type RoomMarks = Record<string, true>;

function readMarks(key: string): RoomMarks {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(key) ?? 'null');
    if (typeof stored !== 'object' || !stored || Array.isArray(stored)) return {};
    return Object.fromEntries(Object.entries(stored).filter(([, mark]) => mark === true));
  } catch {
    return {};
  }
}

function mark(key: string, roomId: RoomId, isOn: boolean): void {
  if (roomId === null || roomId === undefined || roomId === '') return;
  const { [String(roomId)]: _replaced, ...others } = readMarks(key);
  try {
    localStorage.setItem(key, JSON.stringify(isOn ? { ...others, [roomId]: true } : others));
  } catch {
    // Local storage is full, so the user's choice about automatic translation isn't saved.
  }
}

export const readAutoTranslateRooms = (): RoomMarks => readMarks(ROOMS);
export const readSuggestDismissed = (): RoomMarks => readMarks(DISMISSED);

export const isAutoTranslateOn = (roomId: RoomId): boolean =>
  Boolean(roomId) && readAutoTranslateRooms()[String(roomId)] === true;

export const setAutoTranslate = (roomId: RoomId, isOn: boolean): void => mark(ROOMS, roomId, isOn);
export const dismissAutoTranslateSuggestion = (roomId: RoomId): void => mark(DISMISSED, roomId, true);
