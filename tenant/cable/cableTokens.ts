import { randomUUID } from 'node:crypto';
import { perCompany } from '../company/perCompany';
import type { Person } from '../company/records';

export const CABLE_TOKEN_SECONDS = 600;

const tokens = perCompany(() => new Map<string, { person: Person; until: number }>());

/** Creates a token for the WebSocket. It can be used several times until it expires, so that clients can reconnect. */
export function createCableToken(company: Parameters<typeof tokens>[0], person: Person): string {
  const token = randomUUID();
  tokens(company).set(token, { person, until: company.now() + CABLE_TOKEN_SECONDS * 1000 });
  return token;
}

export function ownerOfCableToken(company: Parameters<typeof tokens>[0], token: string | null): Person | null {
  const known = tokens(company).get(token ?? '');
  return known && known.until > company.now() ? known.person : null;
}
