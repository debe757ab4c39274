import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { meetingsLoaded, meetingsLoadFailed, meetingsLoadStarted } from '../aiNotepadSlice';
import { cacheList, hydrate } from '../notesCache/cacheThunks';
import { removeNotes } from '../notesCache/removeNotes';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';
import type { MeetingFilter } from '../service/operations/meetings';
import type { ListScope } from '../state/listState';
import { notesCreatedSince, notesMissingOnServer, withoutDeletedNotes } from './notesMissingOnServer';

interface Load {
  run: Promise<void>;
  /** Number of the last list reload to which this request belongs. After a newer reload, the response is dropped. */
  generation: number;
}

const running = new Map<string, Load>();
let generation = 0;
let current: MeetingFilter | null = null;
/**
 * The request for the last page of the list, and the number of notes in the list when this page arrived. Notes that were
 * deleted during the request count too, because the response was created with them.
 */
let last: { parameters: MeetingFilter; listed: number } | null = null;
atSessionEnd(() => {
  running.clear();
  current = null;
  last = null;
});

/**
 * Returns the request parameters of the visible list, so that the caller can reload it. Null when no list was loaded.
 */
export const currentListParams = (): MeetingFilter | null => current && { ...current };

function keyOf(token: Token, parameters: MeetingFilter): string {
  const { page = 1, cursor, limit, status, source, notebookId, q, view, filter, sort } = parameters;
  return JSON.stringify([token, page, cursor, limit, status, source, notebookId, q, view, filter, sort]);
}

const scopeOf = ({ view, filter, notebookId, q, sort }: MeetingFilter): ListScope => ({
  ...(view && { view }),
  ...(filter && { filter }),
  ...(notebookId != null && { notebookId }),
  ...(q && { q }),
  ...(sort && { sort }),
});

const loadPage =
  (token: Token, parameters: MeetingFilter, load: Load): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const isCurrent = () => load.generation === generation && stillSignedIn();
    const { page = 1 } = parameters;
    // If notes were deleted since the last page arrived, the server has moved as many notes from the next page to it.
    if (last && page > (last.parameters.page ?? 1) && getState().aiNotepad.meetings.allIds.length < last.listed) {
      await dispatch(loadPage(token, last.parameters, load));
      if (!isCurrent()) return;
    }
    dispatch(meetingsLoadStarted({ page }));
    const asked = getState().aiNotepad;
    // Also loads the notes that are stored on this device, because the user can open the list before the app has loaded
    // them.
    const kept = dispatch(hydrate());
    try {
      const response = await aiNotepadService.listMeetings(token, parameters);
      if (!isCurrent()) return;
      const now = getState().aiNotepad;
      const { hasMore, nextCursor } = response;
      const meetings = withoutDeletedNotes(asked, now, response.meetings);
      const scope = scopeOf(parameters);
      const missed = notesMissingOnServer(asked, now, response, { scope, isFirst: page === 1 });
      const created = notesCreatedSince(asked, now, scope);
      // A note that is missing in a notebook may only have been moved, so it leaves the list but isn't removed.
      const isNotebook = scope.notebookId != null;
      const moved = isNotebook ? missed : [];
      dispatch(meetingsLoaded({ meetings, created, moved, page, hasMore, nextCursor, scope }));
      if (!isNotebook) dispatch(removeNotes(missed));
      const list = getState().aiNotepad.meetings;
      const deleted = asked.meetings.allIds.filter((id) => !list.byId.has(id));
      if (page === list.page) last = { parameters, listed: list.allIds.length + deleted.length };
      void dispatch(cacheList(meetings));
    } catch (failure) {
      log.error('[aiNotepad/loadMeetings]', failure);
      await kept;
      if (!isCurrent()) return;
      dispatch(meetingsLoadFailed({ error: 'list_load_failed', offline: getState().navigation.isOnline === false }));
    }
  };

/** Loads a page of the list. Never rejects. The response is dropped if the list was reloaded meanwhile. */
export const loadMeetingsAsync =
  (token: Token, parameters: MeetingFilter = {}): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    const { page = 1 } = parameters;
    const isFirst = page === 1;
    if (isFirst) {
      current = { ...parameters, page };
      generation += 1;
    }
    const { nextCursor } = getState().aiNotepad.meetings;
    const cursor = parameters.cursor ?? (isFirst ? null : nextCursor);
    const asked = { ...parameters, page, cursor, limit: parameters.limit ?? parameters.perPage };
    const key = keyOf(token, asked);
    const shared = running.get(key);
    // Waits for a running request for the same page. For all pages but the first, a request from before the last reload
    // is useless, because its response will be dropped.
    if (shared && (isFirst || shared.generation === generation)) {
      if (isFirst) shared.generation = generation;
      return shared.run;
    }
    const load: Load = { run: Promise.resolve(), generation };
    running.set(key, load);
    load.run = dispatch(loadPage(token, asked, load)).finally(() => {
      if (running.get(key) === load) running.delete(key);
    });
    return load.run;
  };
