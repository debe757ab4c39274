import { z } from 'zod';
import { log } from '../../foundation/log/log';
import { nextRequestNumber } from '../../foundation/session/ChangeLog';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import * as push from '../../realtime/pusher/notepadChannels';
import { recorderBusinessId } from '../../recorder/bootstrap/recorderIdentity';
import type { Id } from '../../server/endpoints/pathParts';
import { refreshActionItems } from '../actionItems/refreshActionItems';
import { actionItemUpserted, meetingPushed, myActionItemReceived } from '../aiNotepadSlice';
import { reloadArtifacts } from '../artifacts/loadArtifacts';
import { broadcastNoteEvent } from '../noteEvents';
import { selectMeetingById, selectNoteEditor } from '../notepadSelectors';
import { cacheDetail } from '../notesCache/cacheThunks';
import { writeNoteCopy } from '../notesCache/noteCopies';
import { whenDrained } from '../outbox/drain';
import { NotepadActionItem, toActionItem } from '../records/actionItemRecords';
import type { NotepadMeeting } from '../records/meetingRecords';
import { restoreOverwrittenText } from '../saving/restoreOverwrittenText';
import { aiNotepadService } from '../service/aiNotepadService';
import { parseMeetingAnswer } from '../service/validateAnswer';
import { notesReady } from './notesReady';
import { removeUnavailableNote } from './removeUnavailableNote';

/** Number of the latest request whose response is shown. Earlier responses that arrive later are outdated. */
let shownRequest = 0;

/** Reloads the open note after a change by somebody else, even while the user has unsaved changes. */
export const reloadOpenNote =
  (id: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const request = nextRequestNumber();
    try {
      const meeting = await aiNotepadService.getMeeting(getState().auth.sessionId, id);
      // The user's text would disappear until the outbox has restored it. The outbox then shows the text of both.
      if (!meeting || (await dispatch(restoreOverwrittenText(meeting)))) return;
      if (!stillSignedIn() || request < shownRequest || !selectMeetingById(getState(), id)) return;
      shownRequest = request;
      dispatch(meetingPushed({ meeting, created: false }));
      // After a start without a connection, the note would otherwise lack text that the user has already seen.
      void dispatch(cacheDetail(meeting));
      // Other users may have changed the AI-written parts of the note too, so these are reloaded.
      const isWrittenUp = meeting.has_ai_lifecycle !== false && meeting.status === 'completed';
      if (!isWrittenUp) return;
      await dispatch(reloadArtifacts(getState().auth.sessionId, id));
      await dispatch(writeNoteCopy(id));
    } catch (failure) {
      log.warn('[aiNotepad/realtime] the changed note was not read', failure);
    }
  };

/**
 * Reloads the open note after a push event that doesn't contain the note's text. Not needed if this window has saved
 * the change itself.
 */
const reloadShownNote =
  (changed: NotepadMeeting, knownTime: string | undefined): AppThunk =>
  (dispatch, getState) => {
    const { id, updated_at: time, notes_html: html } = changed;
    const isOwnSave = selectNoteEditor(getState(), id)?.savedAt === time;
    if (typeof html !== 'string' && time !== knownTime && !isOwnSave) void dispatch(reloadOpenNote(id));
  };

/**
 * Adds a new note to the list. If this window is creating the note itself, the list already shows it under its local ID
 * until the server has responded. So this waits for that response, or the list would show the note twice.
 */
const listNewNote =
  (id: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    await whenDrained();
    // The note may have been deleted meanwhile.
    if (stillSignedIn() && selectMeetingById(getState(), id))
      dispatch(meetingPushed({ meeting: { id }, created: true }));
  };

const receiveMeeting =
  (payload: unknown, kind: 'created' | 'updated'): AppThunk =>
  (dispatch, getState) => {
    const meeting = parseMeetingAnswer({ meeting: payload }, `meeting:${kind}`);
    if (meeting?.id == null) return;
    const known = selectMeetingById(getState(), meeting.id);
    dispatch(meetingPushed({ meeting, created: false }));
    if (kind === 'created') void dispatch(listNewNote(meeting.id));
    if (known?.status === 'processing' && meeting.status === 'completed') {
      void dispatch(notesReady(meeting.id));
      // After a start without a connection, the note would otherwise still look unfinished.
      void dispatch(cacheDetail(meeting, { touch: false }));
    }
    if (kind !== 'updated') return;
    broadcastNoteEvent('note-pushed', meeting.id);
    const isShown = String(getState().aiNotepad.shownMeetingId ?? '') === String(meeting.id);
    if (!isShown) return;
    void dispatch(refreshActionItems(meeting.id));
    dispatch(reloadShownNote(meeting, known?.updated_at));
  };

const receiveActionItem =
  (payload: unknown): AppThunk =>
  (dispatch, getState) => {
    const item = toActionItem(payload);
    const fitting = NotepadActionItem.safeParse(item);
    if (!fitting.success) {
      log.error('[aiNotepad/realtime] action_item:assigned parse error', z.prettifyError(fitting.error));
      return;
    }
    dispatch(myActionItemReceived({ item }));
    const meetingId = item.meeting_id ?? item.meeting?.id;
    if (meetingId && getState().aiNotepad.actionItemsByMeeting[meetingId])
      dispatch(actionItemUpserted({ meetingId, item }));
  };

/** Subscribes to push events about the user's notes and action items. */
export const subscribeAiNotepadInbox =
  (userId: Id): AppThunk =>
  (dispatch, getState) => {
    push.subscribeAiNotepadInbox(userId, recorderBusinessId(getState()), {
      onMeetingUpserted: (meeting, kind) => dispatch(receiveMeeting(meeting, kind)),
      onMeetingDeleted: (meetingId) => dispatch(removeUnavailableNote(meetingId)),
      onActionItemAssigned: (item) => dispatch(receiveActionItem(item)),
    });
  };

export const unsubscribeAiNotepadInbox =
  (userId: Id): AppThunk =>
  (_dispatch, getState) =>
    push.unsubscribeAiNotepadInbox(userId, recorderBusinessId(getState()));
