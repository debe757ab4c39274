import { toOnlineState } from '../foundation/presence';
import { atSessionEnd } from '../foundation/session/sessionLife';
import type { PersonFields } from './peopleDataSlice';

/**
 * Presence IDs of people who are not stored yet, keyed by user ID. A person's presence often arrives before their name.
 */
const presenceById = new Map<string, number>();
atSessionEnd(() => presenceById.clear());

export const savePendingPresence = (userId: string | number, presenceId: number): void =>
  void presenceById.set(String(userId), presenceId);

/** Adds the presence that arrived before the person's other data, because the server will not send it again. */
export function withPendingPresence<Fields extends PersonFields>(person: Fields): Fields {
  const presenceId = presenceById.get(String(person.id));
  if (presenceId === undefined) return person;
  presenceById.delete(String(person.id));
  const onlineState = toOnlineState(presenceId);
  return { ...person, presenceId, onlineState, isDnd: onlineState === '0_ONLINE_BUSY' };
}
