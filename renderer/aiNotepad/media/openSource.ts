/*
 * Opens what a note was made from, either its linked document or its source file. Both thunks find
 * the note in the store, open an address and then count the opening. The count comes after the
 * awaited call, so an opening that fails with an error isn't counted. Such errors are logged and
 * don't reach the caller.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import { openInBrowser } from '../../foundation/utils/openInBrowser';
import { withParameter } from '../../foundation/utils/withParameter';
import { openTenantLink } from '../../links/openTenantLink';
import type { Id } from '../../server/endpoints/pathParts';
import { analyticsMeetingId } from '../analyticsMeetingId';
import { keepEmptyNote } from '../keptEmptyNotes';
import { loadMeetingAsync } from '../list/loadMeetingAsync';
import { selectMeetingById } from '../notepadSelectors';
import { aiNotepadService } from '../service/aiNotepadService';

const TAG = '[aiNotepad/thunks.share]';

const countOpening = (meetingId: Id) =>
  trackAnalyticsEvent({ event: 'source_document_opened' }, { meeting_id: analyticsMeetingId(meetingId) });

/** Opens the document from which the note was created, or else the note's own web page. */
export const loadDocument =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    keepEmptyNote(meetingId);
    const stillSignedIn = whileSignedIn(getState);
    const { sessionId } = getState().auth;
    if (!sessionId) {
      log.warn(TAG, 'No sessionId for loadDocument');
      return;
    }
    try {
      // Loads the note only if the store doesn't have it. The next line reads the store again,
      // because the loaded note isn't taken from the result of the dispatch.
      if (!selectMeetingById(getState(), meetingId)) await dispatch(loadMeetingAsync(sessionId, meetingId));
      const document = selectMeetingById(getState(), meetingId)?.document;
      // An empty `web_url` also falls back to the link of the note.
      const address = document?.web_url || aiNotepadService.notepadMeetingLink(meetingId);
      if (!address) {
        log.warn(TAG, 'No web URL for meeting (no document.web_url, unknown domain)');
        return;
      }
      // Loading the note can take a while. If the user has signed out meanwhile, nothing is
      // opened.
      if (!stillSignedIn()) return;
      await openTenantLink(address, sessionId);
      countOpening(meetingId);
    } catch (failure) {
      log.error(TAG, failure);
    }
  };

export const openSourceMediaAsync =
  (meetingId: Id, { download = false } = {}): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    // Doesn't load a missing note, unlike `loadDocument`. The note must already be in the store
    // with the URL of its recording.
    const url = selectMeetingById(getState(), meetingId)?.recording?.url;
    if (!url) {
      log.warn(TAG, 'No source media url for meeting');
      return;
    }
    try {
      // The parameter asks the server to send the file as a download instead of showing it in the
      // browser.
      await openInBrowser(download ? withParameter(url, 'disposition=attachment') : url);
      countOpening(meetingId);
    } catch (failure) {
      log.error(TAG, failure);
    }
  };
