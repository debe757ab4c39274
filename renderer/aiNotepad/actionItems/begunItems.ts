import { z } from 'zod';
import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { Id } from '../../server/endpoints/pathParts';
import { NotepadActionItem } from '../records/actionItemRecords';

const ItemFields = z.object({
  title: z.string(),
  /** ISO date without a time, or empty. */
  dueDate: z.string(),
  assignee: z.object({ id: z.string(), name: z.string().optional() }).nullable(),
});
export type ItemFields = z.output<typeof ItemFields>;

/** The item as it was before the change. If somebody else deletes the item, it can be created again from this. */
const ItemInNote = z.object({ meetingId: z.string(), item: NotepadActionItem });
export type ItemInNote = z.output<typeof ItemInNote>;

const { read, keep, all, places } = keptEntries(
  'actionItems',
  ItemFields.partial().extend({ changed: ItemInNote.optional() }),
);
const underWay = new Set<string>();
// Forgets which items are being saved. A request from before the sign-out may never settle, and the unsaved text of its
// item would then stay hidden after the next sign-in.
atSessionEnd(() => underWay.clear());

/**
 * Unsaved changes of action items. Only changed fields are kept, because others may change the rest. Returns null while
 * an item is being saved. Otherwise the user could save it a second time.
 */
export const begunItems = {
  read: (account: string, place: string) => (underWay.has(place) ? null : read(account, place)),
  keep,
};

/** True while the item is being saved. React state would change too late to ignore the next key press. */
export const isItemSent = (place: string): boolean => underWay.has(place);

export const isItemBegun = (place: string): boolean => begunItems.read(keptAccount() ?? '', place) !== null;

export const newItemIn = (meetingId: Id): string => `new in ${meetingId}`;

/** Keys of a note's new items. There are several when the user starts another one while the first is being saved. */
export const newItemsOf = (meetingId: Id): string[] =>
  places(keptAccount() ?? '').filter(
    (place) => `${place} `.startsWith(`${newItemIn(meetingId)} `) && isItemBegun(place),
  );

/** Items of this note with unsaved changes. */
export const changedItemsOf = (meetingId: string): NotepadActionItem[] =>
  all(keptAccount() ?? '').flatMap(({ changed }) => (changed?.meetingId === meetingId ? changed.item : []));

export function whileSent<Result>(place: string, sending: Promise<Result>): Promise<Result> {
  underWay.add(place);
  return sending.finally(() => underWay.delete(place));
}
