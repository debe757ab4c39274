import { z } from 'zod';
import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';

const ItemFields = z.object({
  title: z.string(),
  /** A day; empty for none. */
  dueDate: z.string(),
  assignee: z.object({ id: z.string(), name: z.string().optional() }).nullable(),
});
export type ItemFields = z.output<typeof ItemFields>;

const { read, keep } = keptEntries('actionItems', ItemFields.partial());
const underWay = new Set<string>();

/**
 * What is being changed of action items; the rest may be changed by others meanwhile. What is on its way isn't given: it would
 * be sent a second time.
 */
export const begunItems = {
  read: (account: string, place: string) => (underWay.has(place) ? null : read(account, place)),
  keep,
};

export const isItemBegun = (place: string): boolean => begunItems.read(keptAccount() ?? '', place) !== null;

export function whileSent<Answer>(place: string, sending: Promise<Answer>): Promise<Answer> {
  underWay.add(place);
  return sending.finally(() => underWay.delete(place));
}
