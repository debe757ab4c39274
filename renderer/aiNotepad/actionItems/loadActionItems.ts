/*
 * Loads action items from the server into the store, either those of one note or the user's own
 * from all notes. Both thunks run through the same `loads`, which gets a key for what is being
 * loaded. They note who is signed in before the request, and ignore the response if that has
 * changed by the time it arrives. The user's own items come page by page from a generator, and
 * reach the store together after the last page.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import {
  actionItemsLoaded,
  myActionItemReceived,
  myActionItemsLoaded,
  myActionItemsLoadFailed,
  myActionItemsLoading,
} from '../aiNotepadSlice';
import type { NotepadActionItem } from '../records/actionItemRecords';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';
import type { ItemPaging } from '../service/operations/actionItems';
import { sharedLoads } from '../sharedLoads';

const PAGE_SIZE = 50;

const loads = sharedLoads<void>();

/** Loads the action items of a note. Never rejects. */
export const loadActionItemsAsync =
  (token: Token, meetingId: Id, options: ItemPaging = {}): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    const { cursor = null, limit = null, perPage = null } = options;
    // The ID is turned into text so that 5 and '5' give the same key, `["5",null,null,null]`.
    // Paging belongs to the key because another page is another response. The key 'mine' below
    // can't clash with these, since they start with a bracket.
    return loads.join(JSON.stringify([String(meetingId), cursor, limit, perPage]), async () => {
      const stillSignedIn = whileSignedIn(getState);
      try {
        const items = await aiNotepadService.listActionItems(token, meetingId, options);
        if (stillSignedIn()) dispatch(actionItemsLoaded({ meetingId, items }));
      } catch (failure) {
        log.error('[aiNotepad/loadActionItems]', failure);
      }
    });
  };

/**
 * Yields one page at a time and leaves failures to the caller.
 */
export async function* myActionItemPages(
  token: Token,
  { cursor: first, limit = PAGE_SIZE }: ItemPaging = {},
): AsyncGenerator<NotepadActionItem[]> {
  let cursor = first ?? 0;
  for (;;) {
    const { action_items: items, meta } = await aiNotepadService.getMyActionItems(token, {
      limit,
      ...(cursor > 0 && { cursor }),
    });
    yield items;
    // Without a further page this is 0, which ends the loop below. With the cursors 50 and then
    // null, the first round goes on because 50 > 0, and the second stops because 0 <= 50.
    const next = (meta.has_more && meta.next_cursor) || 0;
    // Stops if the server returns the same cursor again, which would cause an endless loop.
    if (next <= cursor) return;
    cursor = next;
  }
}

/** Loads the user's action items from all notes. Never rejects. */
export const loadMyActionItemsAsync =
  (token: Token, options?: ItemPaging): AppThunk<Promise<void>> =>
  (dispatch, getState) =>
    loads.join('mine', async () => {
      const stillSignedIn = whileSignedIn(getState);
      dispatch(myActionItemsLoading());
      // Kept for comparison after the request. An item that has changed meanwhile is a different
      // object in the store.
      const { byId: before } = getState().aiNotepad.myActionItems;
      try {
        const items: NotepadActionItem[] = [];
        for await (const page of myActionItemPages(token, options)) items.push(...page);
        if (!stillSignedIn()) return;
        // Has to be read before the next dispatch, which puts the older response into the list.
        const { byId } = getState().aiNotepad.myActionItems;
        dispatch(myActionItemsLoaded({ items }));
        // Items that the user has ticked or received during the request are newer than the response.
        for (const item of Object.values(byId)) if (item !== before[item.id]) dispatch(myActionItemReceived({ item }));
      } catch (failure) {
        log.error('[aiNotepad/loadMyActionItems]', failure);
        if (stillSignedIn()) dispatch(myActionItemsLoadFailed('load_failed'));
      }
    });
