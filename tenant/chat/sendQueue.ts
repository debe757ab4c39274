import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';

/**
 * Simulates a busy server, which accepts messages now and stores them later. `left` is the number of messages that are
 * still to be delayed.
 */
const queues = perCompany(() => ({ left: 0, delayMs: 0, waiting: new Set<string>() }));

/** Delays storing the next messages. Without `delayMs`, they are never stored. */
export function delaySends(company: Company, { times = 1, delayMs = Number.POSITIVE_INFINITY }): void {
  Object.assign(queues(company), { left: times, delayMs });
}

/**
 * Returns true when the message is delayed. `store` is then called after `delayMs`, or never if this is infinite. It is
 * called only once, even if the client sends the message several times.
 */
export function delayMessage(company: Company, clientUuid: string | undefined, store: () => unknown): boolean {
  const queue = queues(company);
  if (clientUuid && queue.waiting.has(clientUuid)) return true;
  if (queue.left <= 0 || !clientUuid) return false;
  queue.left -= 1;
  queue.waiting.add(clientUuid);
  if (!Number.isFinite(queue.delayMs)) return true;
  const timer = setTimeout(() => {
    queue.waiting.delete(clientUuid);
    store();
  }, queue.delayMs);
  // In tests of pages, jsdom's `setTimeout` returns a number, which has no `unref`.
  if (typeof timer === 'object') timer.unref();
  return true;
}
