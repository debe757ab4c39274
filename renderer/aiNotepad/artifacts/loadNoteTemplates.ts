/*
 * Loads the list of note templates into the store, at most once at a time, and reuses a list that
 * is still fresh unless the caller forces a new request.
 */
import { MINUTE_MS } from '../../../common/durations';
import { isWithin } from '../../../common/isWithin';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { noteTemplatesLoaded, noteTemplatesRequested, noteTemplatesUnavailable } from '../aiNotepadSlice';
import { selectNoteTemplates } from '../notepadSelectors';
import { aiNotepadService } from '../service/aiNotepadService';
import { sharedLoads } from '../sharedLoads';

const FRESH_MS = 5 * MINUTE_MS;
const loads = sharedLoads<void>();

export const loadNoteTemplates =
  ({ force = false } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { status, fetchedAt } = selectNoteTemplates(getState());
    // A list fetched 3 minutes ago is kept, and one fetched 6 minutes ago is requested again.
    // After a failed load the status isn't 'ready', so the next call tries again at once.
    if (!force && status === 'ready' && fetchedAt && isWithin(FRESH_MS, fetchedAt)) return;
    await loads.join('templates', async () => {
      const stillSignedIn = whileSignedIn(getState);
      dispatch(noteTemplatesRequested());
      // A failure becomes undefined, so it ends in the same "unavailable" action as an empty
      // answer.
      const response = await aiNotepadService.listNoteTemplates(getState().auth.sessionId).catch((failure) => {
        log.error('[thunks.artifacts/loadNoteTemplates]', failure);
        return undefined;
      });
      if (stillSignedIn()) dispatch(response ? noteTemplatesLoaded(response) : noteTemplatesUnavailable());
    });
  };
