/*
 * Thunks that read and change who has access to a single note, and copy each result into the Redux
 * store. Loading, adding, changing a role and removing go through the helpers in `roster`, which
 * dispatch only after the server has answered and only if the user is still signed in. Sharing
 * with attendees and leaving follow the same rule in their own code. Loading and leaving report
 * failure as false, while the other thunks reject, so their callers must handle the rejection.
 */
import { log } from '../../foundation/log/log';
import { runOwnRemoval } from '../../foundation/session/runOwnRemoval';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import {
  meetingMemberAdded,
  meetingMemberRemoved,
  meetingMemberRoleChanged,
  meetingMembersLoaded,
} from '../aiNotepadSlice';
import { keepEmptyNote } from '../keptEmptyNotes';
import { loadMeetingAsync } from '../list/loadMeetingAsync';
import { selectMeetingById } from '../notepadSelectors';
import { removeNotes } from '../notesCache/removeNotes';
import type { GrantedRole } from '../records/sharingRecords';
import { aiNotepadService } from '../service/aiNotepadService';
import { addedMember, changeAccess, loadRoster, type NewMember } from './roster';

export const loadMeetingMembers =
  (meetingId: Id): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    // Null stands for both a failure and a sign-out, and in either case the members already in the
    // store stay. A roster with no members is still an object, so it is stored and counts as
    // loaded.
    const roster = await dispatch(loadRoster('[aiNotepad/loadMeetingMembers]', { kind: 'note', id: meetingId }));
    if (roster) dispatch(meetingMembersLoaded({ meetingId, ...roster }));
    return roster !== null;
  };

/**
 * `keepEmptyNote` runs as soon as this function is called, before the returned thunk is dispatched
 * and so before the request starts.
 */
export function addMeetingMember(meetingId: Id, member: NewMember) {
  keepEmptyNote(meetingId);
  return changeAccess(
    '[aiNotepad/addMeetingMember]',
    (token) => aiNotepadService.addMember(token, meetingId, member),
    (response) => meetingMemberAdded({ meetingId, member: addedMember(member, response) }),
  );
}

/**
 * The server's response is ignored: after a success, the store gets the role that was requested.
 */
export const updateMeetingMemberRole = (meetingId: Id, userId: Id, role: GrantedRole) =>
  changeAccess(
    '[aiNotepad/updateMeetingMemberRole]',
    (token) => aiNotepadService.updateMemberRole(token, meetingId, userId, role),
    () => meetingMemberRoleChanged({ meetingId, userId, role }),
  );

export const removeMeetingMember = (meetingId: Id, userId: Id) =>
  changeAccess(
    '[aiNotepad/removeMeetingMember]',
    (token) => aiNotepadService.removeMember(token, meetingId, userId),
    () => meetingMemberRemoved({ meetingId, userId }),
  );

/**
 * Shares the note with the people who were invited to the meeting. Returns the server's message to the user, if there
 * is one.
 */
export const shareWithAttendeesAsync =
  (meetingId: Id): AppThunk<Promise<string | null>> =>
  async (dispatch, getState) => {
    // Must be created before the request, so that it can tell afterwards whether the session has
    // ended in the meantime.
    const stillSignedIn = whileSignedIn(getState);
    try {
      const { added, message } = await aiNotepadService.shareWithAttendees(getState().auth.sessionId, meetingId);
      // Dispatches one action per added person, and none for an empty list. After a sign-out the
      // store stays untouched, but the caller still gets the message.
      if (stillSignedIn()) for (const member of added) dispatch(meetingMemberAdded({ meetingId, member }));
      return message;
    } catch (failure) {
      log.error('[aiNotepad/shareWithAttendees]', failure);
      // Rethrown so that `run` in the dialog sees the failure; returning null would look like a
      // success without a message.
      throw failure;
    }
  };

/** Removes the user's own access to a note. If they have access to its notebook, they can still see the note. */
export const leaveMeeting =
  (meetingId: Id): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { sessionId, currentUserId } = getState().auth;
    if (!currentUserId) return false;
    const stillSignedIn = whileSignedIn(getState);
    // Read before the removal, because the code below needs the note's notebook name and access
    // flag after the request.
    const meeting = selectMeetingById(getState(), meetingId);
    try {
      await runOwnRemoval(`note ${meetingId}`, () =>
        aiNotepadService.removeTargetMember(sessionId, { kind: 'note', id: meetingId }, currentUserId),
      );
    } catch (failure) {
      log.error('[aiNotepad/leaveMeeting]', failure);
      if (stillSignedIn()) showToast('ai_notepad_leave_failed', 'error');
      return false;
    }
    // The server has already removed the access, so the result is true even though the store and
    // the toasts are skipped.
    if (!stillSignedIn()) return true;
    if (meeting?.leave_keeps_notebook_access) {
      const notebook = meeting.notebook?.name ?? '';
      showToast(fillTemplate('ai_notepad_left_note_via_notebook', { notebook }), 'success');
      // The note stays visible through its notebook, so it is loaded again instead of being
      // removed from the store.
      await dispatch(loadMeetingAsync(sessionId, meetingId));
    } else {
      dispatch(removeNotes([meetingId]));
      showToast('ai_notepad_left_note', 'success');
    }
    return true;
  };
