/*
 * Keeps the open voice sessions of each company in memory, by their id. A new session has a
 * `hangUp` that does nothing; closing a session calls the function that is stored there by then.
 */
import { randomUUID } from 'node:crypto';
import type { Company } from '../../company/Company';
import { perCompany } from '../../company/perCompany';
import type { Person } from '../../company/records';

export interface VoiceSession {
  id: string;
  person: Person;
  /** With this token, the client can connect to this voice session, but to no other. */
  token: string;
  hangUp: () => void;
}

const sessions = perCompany(() => new Map<string, VoiceSession>());

export function openVoiceSession(company: Company, person: Person): VoiceSession {
  const session = { id: randomUUID(), person, token: randomUUID(), hangUp: () => {} };
  sessions(company).set(session.id, session);
  return session;
}

export const findVoiceSession = (company: Company, isMeant: (session: VoiceSession) => boolean) =>
  [...sessions(company).values()].find(isMeant);

export function closeVoiceSession(company: Company, person: Person, id: string): void {
  const session = sessions(company).get(id);
  // An unknown id gives undefined, which is never equal to a person, so this covers both a missing
  // session and one that belongs to somebody else.
  if (session?.person !== person) return;
  sessions(company).delete(id);
  session.hangUp();
}
