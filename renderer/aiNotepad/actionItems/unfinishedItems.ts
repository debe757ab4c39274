import { z } from 'zod';
import { currentAccountKey } from '../../composer/unsent/composerDb';
import { savedEntries } from '../../foundation/session/savedEntries';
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

const { read, keep, all, places } = savedEntries(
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
export const unfinishedItems = {
  read: (account: string, place: string) => (underWay.has(place) ? null : read(account, place)),
  keep,
};

/** True while the item is being saved. Unlike React state, this is up to date at the next key press. */
export const isItemSaving = (place: string): boolean => underWay.has(place);

export const isItemUnfinished = (place: string): boolean =>
  unfinishedItems.read(currentAccountKey() ?? '', place) !== null;

export const newItemKey = (meetingId: Id): string => `new in ${meetingId}`;

/**
 * Keys of a note's new items. There can be several, because the user can start the next item while the first is being
 * saved.
 */
export const unfinishedNewItemKeys = (meetingId: Id): string[] =>
  places(currentAccountKey() ?? '').filter(
    (place) => `${place} `.startsWith(`${newItemKey(meetingId)} `) && isItemUnfinished(place),
  );

/** Returns the original versions of the note's items that have unsaved changes. */
export const changedItemsOf = (meetingId: string): NotepadActionItem[] =>
  all(currentAccountKey() ?? '').flatMap(({ changed }) => (changed?.meetingId === meetingId ? changed.item : []));

export function markItemSaving<Result>(place: string, sending: Promise<Result>): Promise<Result> {
  underWay.add(place);
  return sending.finally(() => underWay.delete(place));
}
