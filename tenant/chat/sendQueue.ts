import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';

/** A busy server takes messages and stores them later. */
const queues = perCompany(() => ({ left: 0, delayMs: 0, waiting: new Set<string>() }));

/** The next messages wait for so long; without an end they are never stored. */
export function queueSends(company: Company, { times = 1, delayMs = Number.POSITIVE_INFINITY }): void {
  Object.assign(queues(company), { left: times, delayMs });
}

/** Whether a message has been put off; `store` then runs later. One that comes again while it waits isn't stored twice. */
export function putOff(company: Company, clientUuid: string | undefined, store: () => unknown): boolean {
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
  // A faked clock gives plain numbers.
  if (typeof timer === 'object') timer.unref();
  return true;
}
