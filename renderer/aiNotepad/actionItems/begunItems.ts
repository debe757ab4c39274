import { z } from 'zod';
import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { Id } from '../../server/endpoints/pathParts';
import { NotepadActionItem } from '../records/actionItemRecords';

const ItemFields = z.object({
  title: z.string(),
  /** A day; empty for none. */
  dueDate: z.string(),
  assignee: z.object({ id: z.string(), name: z.string().optional() }).nullable(),
});
export type ItemFields = z.output<typeof ItemFields>;

/** The item that is being changed, as it was: it can then be made anew once somebody deletes it. */
const ItemInNote = z.object({ meetingId: z.string(), item: NotepadActionItem });
export type ItemInNote = z.output<typeof ItemInNote>;

const { read, keep, all, places } = keptEntries(
  'actionItems',
  ItemFields.partial().extend({ changed: ItemInNote.optional() }),
);
const underWay = new Set<string>();
// An answer may never come to whoever has signed out: what they wrote waits for them.
atSessionEnd(() => underWay.clear());

/**
 * What is being changed of action items; the rest may be changed by others meanwhile. What is on its way isn't given: it would
 * be sent a second time.
 */
export const begunItems = {
  read: (account: string, place: string) => (underWay.has(place) ? null : read(account, place)),
  keep,
};

/** Holds from the very key that sends it: a drawn state would come a letter too late. */
export const isItemSent = (place: string): boolean => underWay.has(place);

export const isItemBegun = (place: string): boolean => begunItems.read(keptAccount() ?? '', place) !== null;

export const newItemIn = (meetingId: Id): string => `new in ${meetingId}`;

/** The places of what is begun of a note's new items. There are several when the next was begun while one was on its way. */
export const newItemsOf = (meetingId: Id): string[] =>
  places(keptAccount() ?? '').filter(
    (place) => `${place} `.startsWith(`${newItemIn(meetingId)} `) && isItemBegun(place),
  );

/** The items of a note that are being changed here. */
export const changedItemsOf = (meetingId: string): NotepadActionItem[] =>
  all(keptAccount() ?? '').flatMap(({ changed }) => (changed?.meetingId === meetingId ? changed.item : []));

export function whileSent<Answer>(place: string, sending: Promise<Answer>): Promise<Answer> {
  underWay.add(place);
  return sending.finally(() => underWay.delete(place));
}
