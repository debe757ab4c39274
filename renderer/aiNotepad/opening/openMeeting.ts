/*
 * Loads a note with all its parts into the state and keeps a copy on this device. `openMeeting`
 * allows one load per note at a time and registers it in `running`. The load asks for everything
 * in one request where the server supports that, otherwise for each part separately. Afterwards it
 * records whether parts are still lacking. Answers that arrive after the session has ended are not
 * applied by the code here.
 */
import { log } from '../../foundation/log/log';
import { nextRequestNumber } from '../../foundation/session/ChangeLog';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { loadActionItemsAsync } from '../actionItems/loadActionItems';
import { actionItemsLoaded, artifactsLoadStarted, meetingPushed, noteReadingSettled } from '../aiNotepadSlice';
import { applyArtifactsAnswer, loadArtifactsAsync } from '../artifacts/loadArtifacts';
import { loadMeetingAsync } from '../list/loadMeetingAsync';
import { selectMeetingById } from '../notepadSelectors';
import { cacheDetail } from '../notesCache/cacheThunks';
import { readNoteCopy, writeNoteCopy } from '../notesCache/noteCopies';
import { noteLacksParts } from '../notesCache/noteInMemory';
import { restoreOverwrittenText } from '../saving/restoreOverwrittenText';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';
import { applyTranscriptAnswer, loadTranscriptAsync } from '../transcript/transcriptThunks';

interface Opening {
  run: Promise<void>;
  isReadAhead: boolean;
}

/**
 * Keyed by the ID as text, so that 5 and '5' share one load.
 */
const running = new Map<string, Opening>();
/** True for older servers, which return a note without its other parts. Each part then needs its own request. */
let isBundleUnsupported = false;
// The next session must not wait for loads of the previous one, and has to find out again what its
// server supports.
atSessionEnd(() => {
  running.clear();
  isBundleUnsupported = false;
});

export const isOpening = (meetingId: Id): boolean => running.has(String(meetingId));

/**
 * A failed part doesn't stop the others. `open` finds out from the state afterwards what is
 * lacking.
 */
const readSeparately =
  (token: Token, id: Id): AppThunk<Promise<unknown>> =>
  (dispatch) =>
    Promise.allSettled([
      dispatch(loadMeetingAsync(token, id)),
      dispatch(loadArtifactsAsync(token, id)),
      dispatch(loadActionItemsAsync(token, id)),
      dispatch(loadTranscriptAsync(token, id)),
    ]);

const readTogether =
  (token: Token, id: Id, isReadAhead: boolean): AppThunk<Promise<unknown>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    dispatch(artifactsLoadStarted({ meetingId: id }));
    // Taken before the request, so that the number stands for the time of asking, not of the
    // answer.
    const asked = nextRequestNumber();
    const bundle = await aiNotepadService.getMeetingBundle(token, id).catch((failure) => {
      log.error('[aiNotepad/openMeeting]', failure);
      return null;
    });
    if (!stillSignedIn()) return;
    // Also reached when the request failed. `isBundleUnsupported` stays unchanged then, so the
    // next note is tried with one request again.
    if (!bundle?.meeting) return dispatch(readSeparately(token, id));
    const { meeting, artifacts, actionItems, transcript } = bundle;
    // An empty list of action items still counts as a part, because an empty array is truthy.
    if (!artifacts && !actionItems && !transcript) isBundleUnsupported = true;
    // The user's text would disappear until the outbox has restored it.
    const isLacking = await dispatch(restoreOverwrittenText(meeting));
    if (!stillSignedIn()) return;
    // If no text is in memory either, the note is shown as the server sent it.
    const shown = isLacking ? selectMeetingById(getState(), id)?.notes_html : null;
    dispatch(meetingPushed({ meeting: shown ? { ...meeting, notes_html: shown } : meeting, created: false }));
    // Stores the server's own version, not the text kept for display. Preloading doesn't count as
    // opening.
    void dispatch(cacheDetail(meeting, { touch: !isReadAhead }));
    const missing: unknown[] = [];
    if (artifacts) applyArtifactsAnswer(dispatch, id, artifacts, asked);
    else missing.push(dispatch(loadArtifactsAsync(token, id)));
    if (actionItems) dispatch(actionItemsLoaded({ meetingId: id, items: actionItems }));
    else missing.push(dispatch(loadActionItemsAsync(token, id)));
    // A transcript that came with the note but couldn't be applied is requested again by itself.
    if (!transcript || !applyTranscriptAnswer(dispatch, id, transcript))
      missing.push(dispatch(loadTranscriptAsync(token, id)));
    return Promise.allSettled(missing);
  };

/** Stores whether loading the note has failed. If so, its page shows an error instead of a loading placeholder. */
const settle =
  (meetingId: Id, isUnread: boolean): AppThunk =>
  (dispatch, getState) => {
    // A note without an entry counts as settled, so the first successful load dispatches nothing.
    const wasUnread = getState().aiNotepad.incompleteNotes[String(meetingId)] === true;
    if (wasUnread !== isUnread) dispatch(noteReadingSettled({ meetingId, isUnread }));
  };

const open =
  (token: Token, id: Id, isReadAhead: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    // Removes the error of an earlier attempt while the note is being loaded again.
    dispatch(settle(id, false));
    try {
      // Not awaited, so the request to the server doesn't have to wait for the database.
      if (!isReadAhead) void dispatch(readNoteCopy(id));
      await dispatch(isBundleUnsupported ? readSeparately(token, id) : readTogether(token, id, isReadAhead));
      if (!stillSignedIn()) return;
      // Failed requests for single parts don't throw. If the transcript failed, for example, its
      // entry is absent from the state and the note is marked as unread.
      dispatch(settle(id, noteLacksParts(getState().aiNotepad, id)));
      await dispatch(writeNoteCopy(id));
    } catch (failure) {
      log.error('[aiNotepad/openMeeting]', failure);
    }
  };

/** Stores that the user has opened a preloaded note, because notes that were opened longest ago are deleted first. */
const touch =
  (id: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const meeting = selectMeetingById(getState(), id);
    if (meeting) await dispatch(cacheDetail(meeting, { touch: true }));
  };

/**
 * Loads a note with its AI-written parts, action items and transcript. If the note is already being loaded, waits for
 * that instead. Never rejects.
 */
export const openMeeting =
  (token: Token, id: Id, { readAhead = false } = {}): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    const key = String(id);
    const shared = running.get(key);
    if (shared) {
      // Only a user who opens a note during its preloading needs more than the shared load: the
      // note must also be stored as opened.
      if (!shared.isReadAhead || readAhead) return shared.run;
      const stillSignedIn = whileSignedIn(getState);
      return shared.run.then(() => (stillSignedIn() ? dispatch(touch(id)) : undefined));
    }
    // Registered before `open` starts, because `open` runs at once up to its first `await` and
    // `isOpening` must already be true. The resolved promise is only a placeholder until then.
    const opening: Opening = { isReadAhead: readAhead, run: Promise.resolve() };
    running.set(key, opening);
    opening.run = dispatch(open(token, id, readAhead)).finally(() => {
      // After a session end, the same note may already have a newer load here, which must stay
      // registered.
      if (running.get(key) === opening) running.delete(key);
    });
    return opening.run;
  };
