import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import {
  actionItemsLoaded,
  myActionItemsLoaded,
  myActionItemsLoadFailed,
  myActionItemsLoading,
} from '../aiNotepadSlice';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';
import type { ItemPaging } from '../service/operations/actionItems';
import { sharedLoads } from '../sharedLoads';

const loads = sharedLoads<void>();

/** Reads a note's action items. It never rejects. */
export const loadActionItemsAsync =
  (token: Token, meetingId: Id, options: ItemPaging = {}): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    const { cursor = null, limit = null, perPage = null } = options;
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

/** Reads the person's own action items of all notes. It never rejects. */
export const loadMyActionItemsAsync =
  (token: Token, options: ItemPaging = {}): AppThunk<Promise<void>> =>
  (dispatch, getState) =>
    loads.join('mine', async () => {
      const stillSignedIn = whileSignedIn(getState);
      dispatch(myActionItemsLoading());
      try {
        const { action_items: items } = await aiNotepadService.getMyActionItems(token, options);
        if (stillSignedIn()) dispatch(myActionItemsLoaded({ items }));
      } catch (failure) {
        log.error('[aiNotepad/loadMyActionItems]', failure);
        if (stillSignedIn()) dispatch(myActionItemsLoadFailed('load_failed'));
      }
    });
