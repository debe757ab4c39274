import { isWithin } from '../../../common/isWithin';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

type Id = string | number;
type People = RootState['peopleData']['peopleById'];

/** Returns the name to show for a person: the first name if it is unique, or else the full name. */
export type MemberNamer = (userId: Id | null | undefined, fullName: string) => string;

interface Known {
  at: number;
  members: readonly string[] | null;
  people: People;
  ids: readonly string[];
  names: readonly string[];
  namer: MemberNamer;
}

const EVERYBODY = '';
/**
 * Milliseconds between two checks for changed names of all known people. Without this pause, each presence event would
 * cause a check.
 */
const EVERYBODY_LASTS_MS = 5000;
const namers = new Map<string, Known>();
atSessionEnd(() => namers.clear());

const firstWordOf = (name: string) => name.split(/\s/, 1)[0] ?? '';
const isSame = (a: readonly string[], b: readonly string[]) =>
  a === b || (a.length === b.length && a.every((text, index) => text === b[index]));

function createNamer(ids: readonly string[], names: readonly string[]): MemberNamer {
  const known = new Set(ids);
  const sharers = new Map<string, string[]>();
  for (const [index, name] of names.entries()) {
    const word = firstWordOf(name.trim()).toLowerCase();
    const sharing = sharers.get(word);
    if (sharing) sharing.push(ids[index] as string);
    else if (word) sharers.set(word, [ids[index] as string]);
  }
  return (userId, fullName) => {
    const name = fullName.trim();
    const firstWord = firstWordOf(name);
    const id = userId === null || userId === undefined ? null : String(userId);
    if (!firstWord || firstWord === name || (id !== null && !known.has(id))) return name;
    const isShared = sharers.get(firstWord.toLowerCase())?.some((sharer) => sharer !== id);
    return isShared ? name : firstWord;
  };
}

/**
 * Returns the function that chooses the name to show for each member of a room. It stays the same until the members or
 * their names change, because a new function would render all mentions again.
 */
export function selectMemberNamer(state: RootState, roomId?: Id | null): MemberNamer {
  const people = state.peopleData.peopleById;
  const listed = state.tarnisRealtime.membersByRoom[roomId ?? ''];
  const members = listed?.length ? listed : null;
  const key = members ? String(roomId) : EVERYBODY;
  const held = namers.get(key);
  const now = Date.now();
  const isFresh = !members && held?.people.size === people.size && isWithin(EVERYBODY_LASTS_MS, held.at, now);
  if (held && held.members === members && (held.people === people || isFresh)) return held.namer;

  const ids = members ?? people.entries().map(([id]) => id);
  const names = ids.map((id) => people.get(id)?.name ?? '');
  const namer = held && isSame(held.ids, ids) && isSame(held.names, names) ? held.namer : createNamer(ids, names);
  namers.set(key, { at: now, members, people, ids, names, namer });
  return namer;
}
