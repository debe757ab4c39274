/*
 * Remembers, per company and in memory, what each keyed write returned, and gives a repeat the
 * same value without writing again.
 */
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { refuse } from './refuse';
import type { SignedInCall } from './route';

interface HandledRequest {
  body: string;
  response: unknown;
}

const handledIn = perCompany((_: Company) => new Map<string, HandledRequest>());

/**
 * Runs `write` only once for each idempotency key. When a client repeats a request, it gets the first response again.
 */
export function handleOnce({ company, me, request, body }: SignedInCall, write: () => unknown): unknown {
  const given = request.headers['idempotency-key'];
  if (typeof given !== 'string') return write();
  const handled = handledIn(company);
  // The same key from another person, or for another method or path, counts as a separate request.
  // The query is ignored.
  const key = `${me.id} ${request.method} ${request.url?.split('?')[0]} ${given}`;
  const earlier = handled.get(key);
  const written = JSON.stringify(body);
  if (earlier && earlier.body !== written) {
    return refuse(409, 'idempotency_conflict', 'This key belongs to another request.');
  }
  if (earlier) return earlier.response;
  const response = write();
  // Stored after `write`, so a write that throws can be tried again.
  handled.set(key, { body: written, response });
  return response;
}
