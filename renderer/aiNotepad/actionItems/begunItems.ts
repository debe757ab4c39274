import { z } from 'zod';
import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { Id } from '../../server/endpoints/pathParts';
import { NotepadActionItem } from '../records/actionItemRecords';

const ItemFields = z.object({
  title: z.string(),
  /** For example 2025-03-04, or empty. */
  dueDate: z.string(),
  assignee: z.object({ id: z.string(), name: z.string().optional() }).nullable(),
});
export type ItemFields = z.output<typeof ItemFields>;

/**
 * The item as it was before the user's changes. If somebody else deletes the item, saving creates it again from this
 * copy.
 */
const ItemInNote = z.object({ meetingId: z.string(), item: NotepadActionItem });
export type ItemInNote = z.output<typeof ItemInNote>;

const { read, keep, all, places } = keptEntries(
  'actionItems',
  ItemFields.partial().extend({ changed: ItemInNote.optional() }),
);
const underWay = new Set<string>();
// At sign-out, forgets which items are being saved. If a request never settled, the item's unsaved text would stay
// hidden.
atSessionEnd(() => underWay.clear());

/**
 * Unsaved changes of action items. `read` returns null while an item is being saved, so that the user can't save it
 * twice.
 */
export const begunItems = {
  read: (account: string, place: string) => (underWay.has(place) ? null : read(account, place)),
  keep,
};

/** True while the item is being saved. Unlike React state, this is up to date at the next key press. */
export const isItemSent = (place: string): boolean => underWay.has(place);

export const isItemBegun = (place: string): boolean => begunItems.read(keptAccount() ?? '', place) !== null;

export const newItemIn = (meetingId: Id): string => `new in ${meetingId}`;

/**
 * Keys of a note's new items. There can be several, because the user can start the next item while the first is being
 * saved.
 */
export const newItemsOf = (meetingId: Id): string[] =>
  places(keptAccount() ?? '').filter(
    (place) => `${place} `.startsWith(`${newItemIn(meetingId)} `) && isItemBegun(place),
  );

/** Returns the original versions of the note's items that have unsaved changes. */
export const changedItemsOf = (meetingId: string): NotepadActionItem[] =>
  all(keptAccount() ?? '').flatMap(({ changed }) => (changed?.meetingId === meetingId ? changed.item : []));

export function whileSent<Result>(place: string, sending: Promise<Result>): Promise<Result> {
  underWay.add(place);
  return sending.finally(() => underWay.delete(place));
}
