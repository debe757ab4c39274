import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { persistentStorage } from '../../foundation/session/persistentStorage';
import { atSessionEnd, selectAccountKey, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { fileLacked, notebooksHydrated, notesHydrated, settingsHydrated } from '../aiNotepadSlice';
import { unsentFiles } from '../capture/unsentFiles';
import { noteWindowIdFromLocation } from '../noteWindow/noteWindowIdentity';
import { restoreOutbox } from '../outbox/restoreOutbox';
import { listUnsavedMeetings } from '../recording/listUnsavedMeetings';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { NotepadNotebook } from '../records/notebookRecords';
import { sharedLoads } from '../sharedLoads';
import { currentNotesUserId } from './currentNotesUserId';
import { notesCache } from './notesCache';
import { draftBytesByMeeting, sweep } from './sweep';

const hydrateNotebooks =
  (userId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const isWanted = whileSignedIn(getState);
    try {
      const notebooks = await notesCache.readNotebookList(userId);
      if (notebooks?.length && isWanted()) dispatch(notebooksHydrated({ notebooks }));
    } catch (failure) {
      log.error('[aiNotepad/hydrate] notebooks', failure);
    }
  };

/** Loads the stored settings, so that the user can record meetings after an offline start. */
const hydrateSettings =
  (userId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const isWanted = whileSignedIn(getState);
    const settings = await notesCache.readSettings(userId);
    if (settings && isWanted()) dispatch(settingsHydrated(settings));
  };

/** Stores the company's settings and the user's preferences on this device, for an offline start. */
export const cacheSettings = (): AppThunk => (_dispatch, getState) => {
  const userId = currentNotesUserId(getState());
  const { config, preferences, consentGranted } = getState().aiNotepad;
  if (userId) void notesCache.cacheSettings(userId, { config, preferences, consentGranted });
};

const loads = sharedLoads<void>();

/** Shows the stored notes and the user's unsent text before the server responds. Runs once per sign-in. */
export const hydrate = (): AppThunk<Promise<void>> => (dispatch, getState) => {
  const userId = currentNotesUserId(getState());
  if (!userId) {
    log.debug('[aiNotepad/hydrate]', 'no current user — nothing to hydrate');
    return Promise.resolve();
  }
  return loads.join(userId, async () => {
    if (getState().aiNotepad.cache.hydrated) return;
    await dispatch(hydrateSettings(userId));
    await dispatch(hydrateNotes(userId));
    await persistentStorage.restored();
    if (noteWindowIdFromLocation() === null) {
      unsentFiles.cutOffAll();
      await dispatch(listUnsavedMeetings());
    }
    for (const meetingId of unsentFiles.cutOff()) dispatch(fileLacked({ meetingId }));
    await dispatch(restoreOutbox());
  });
};

const hydrateNotes =
  (userId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const isWanted = whileSignedIn(getState);
    await dispatch(hydrateNotebooks(userId));
    try {
      const { meetings, meta, dropped } = await notesCache.read(userId);
      if (!isWanted()) return;
      const { nextCursor, hasMore, page, featureEnabled, scope, order } = meta ?? {};
      const list = meta ? { nextCursor, hasMore, page, featureEnabled, order, ...(scope && { scope }) } : {};
      dispatch(notesHydrated({ meetings, dropped, ...list }));
      log.debug(
        '[aiNotepad/hydrate]',
        `seeded ${meetings.length} note(s) from cache${dropped ? `, dropped ${dropped}` : ''}`,
      );
    } catch (failure) {
      log.error('[aiNotepad/hydrate]', failure);
      if (isWanted()) dispatch(notesHydrated({ meetings: [] }));
    }
  };

/** Stores notes on this device. Notes that were deleted during the write are removed again. */
const keep =
  (
    userId: string,
    meetings: ReadonlyArray<Partial<NotepadMeeting> & Pick<NotepadMeeting, 'id'>>,
  ): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    await notesCache.cacheNotes(userId, meetings);
    const { byId } = getState().aiNotepad.meetings;
    await notesCache.uncacheNotes(
      userId,
      meetings.flatMap(({ id }) => (byId.has(id) ? [] : id)),
    );
  };

/**
 * Call the returned function after storing notes on this device. It deletes the user's stored notes if they have signed
 * out meanwhile and haven't signed in again.
 */
function clearingAfterSignOut(userId: string, getState: () => RootState): () => Promise<void> {
  const account = selectAccountKey(getState());
  const isWanted = whileSignedIn(getState);
  return async () => {
    if (!isWanted() && selectAccountKey(getState()) !== account) await notesCache.clear(userId);
  };
}

/** Stores on this device a page of the list of notes, and the order of the whole list. */
export const cacheList =
  (meetings: readonly NotepadMeeting[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const state = getState();
    const userId = currentNotesUserId(state);
    if (!userId) return;
    const clearAfterSignOut = clearingAfterSignOut(userId, getState);
    const { aiNotepad } = state;
    const { allIds, scope, nextCursor, hasMore, page } = aiNotepad.meetings;
    try {
      await dispatch(keep(userId, meetings));
      const list = { scope: scope ?? null, nextCursor, hasMore, page, featureEnabled: aiNotepad.featureEnabled };
      await notesCache.cacheListMeta(userId, { order: allIds.map(String), ...list });
      await sweep(userId, {
        pendingMeetingIds: aiNotepad.outbox.entries.map(({ meetingId }) => meetingId),
        openMeetingId: aiNotepad.selectedMeetingId,
        draftBytesByMeetingId: draftBytesByMeeting(aiNotepad),
      });
      await clearAfterSignOut();
    } catch (failure) {
      log.error('[aiNotepad/cacheList]', failure);
    }
  };

/**
 * Stores a note on this device. With `touch`, the note counts as opened now. When space runs out, notes that were
 * opened longest ago are deleted first.
 */
export const cacheDetail =
  (
    meeting: Partial<NotepadMeeting> & Pick<NotepadMeeting, 'id'>,
    { touch = true }: { touch?: boolean } = {},
  ): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    const userId = currentNotesUserId(getState());
    if (!userId) return;
    const clearAfterSignOut = clearingAfterSignOut(userId, getState);
    try {
      if (touch) await notesCache.cacheOpenedNote(userId, meeting);
      else await notesCache.cacheNotes(userId, [meeting]);
      await clearAfterSignOut();
    } catch (failure) {
      log.error('[aiNotepad/cacheDetail]', failure);
    }
  };

export const cacheNotebooks =
  (notebooks: readonly NotepadNotebook[]): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    const userId = currentNotesUserId(getState());
    if (userId) await notesCache.cacheNotebookList(userId, notebooks);
  };

/**
 * Deletes the stored notes at sign-out, because others may use this computer. No text is lost: the server has the
 * notes, and unsent changes are stored elsewhere.
 */
atSessionEnd(() => {
  const userId = currentNotesUserId(lateBound.getStore().getState());
  if (userId) void notesCache.clear(userId);
});
