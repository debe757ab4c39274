import { toOnlineState } from '../foundation/presence';
import { atSessionEnd } from '../foundation/session/sessionLife';
import type { PersonFields } from './peopleDataSlice';

/** What events told of the presence of people without a record: most colleagues are there before anything names them. */
const presenceById = new Map<string, number>();
atSessionEnd(() => presenceById.clear());

export const keepPresence = (userId: string | number, presenceId: number): void =>
  void presenceById.set(String(userId), presenceId);

/** A new record with the presence that was kept for it. Nobody tells of it again. */
export function withKeptPresence<Fields extends PersonFields>(person: Fields): Fields {
  const presenceId = presenceById.get(String(person.id));
  if (presenceId === undefined) return person;
  presenceById.delete(String(person.id));
  const onlineState = toOnlineState(presenceId);
  return { ...person, presenceId, onlineState, isDnd: onlineState === '0_ONLINE_BUSY' };
}
