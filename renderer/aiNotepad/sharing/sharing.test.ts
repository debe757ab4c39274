// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { meetingUpserted } from '../aiNotepadSlice';
import { selectMeetingById, selectMeetingMembers } from '../notepadSelectors';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { addMeetingMember, leaveMeeting, loadMeetingMembers } from './meetingMembers';
import { sendMeetingToChat } from './sendMeetingToChat';

const { dispatch, getState } = store;
let toast: ReturnType<typeof vi.spyOn>;

// The tests share one store, so each starts with a signed-in user 7 and a new note 5. The toast
// spy has to be created after `restoreAllMocks`, which would otherwise remove it again.
beforeEach(() => {
  vi.restoreAllMocks();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  dispatch(meetingUpserted(aNote(5, { notebook: { id: 1, name: 'Team' } })));
});

test("shows a new member even if the server's response has no user ID", async () => {
  // The answer differs from the request in both fields. The expected entry takes its ID and role
  // from the request, with the number 9 turned into the string '9'.
  vi.spyOn(service, 'addMember').mockResolvedValue({ user_id: '', role: 'viewer' });
  await dispatch(addMeetingMember(5, { userId: 9, role: 'editor', name: 'Ann' }));
  expect(selectMeetingMembers(getState(), 5)).toEqual([{ user_id: '9', role: 'editor', name: 'Ann' }]);
  // A refused request rejects the dispatched promise instead of resolving to false, so the caller
  // has to handle the error itself.
  vi.spyOn(service, 'addMember').mockRejectedValue(new AiNotepadApiError('forbidden', 'No'));
  await expect(dispatch(addMeetingMember(5, { userId: 8, role: 'viewer' }))).rejects.toThrow('No');
});

test('shows an error to the user when sharing is disabled', async () => {
  vi.spyOn(service, 'getMemberRoster').mockRejectedValue(new AiNotepadApiError('sharing_disabled', ''));
  await dispatch(loadMeetingMembers(5));
  expect(toast).toHaveBeenCalledExactlyOnceWith('ai_notepad_sharing_disabled', 'error');
});

test('a note disappears when the user leaves it, but stays if they can still see it through its notebook', async () => {
  // Only the first call fails. The result is false and the note must stay, because the user is
  // still a member.
  const leave = vi.spyOn(service, 'removeTargetMember').mockRejectedValueOnce(new Error('offline'));
  expect(await dispatch(leaveMeeting(5))).toBe(false);
  expect(selectMeetingById(getState(), 5)).not.toBeNull();

  leave.mockResolvedValue(null);
  // After leaving, the record is expected to be the one read again from the server. `can_edit`
  // shows this, because only this answer sets it to false.
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { can_edit: false }));
  dispatch(meetingUpserted({ id: 5, leave_keeps_notebook_access: true }));
  expect(await dispatch(leaveMeeting(5))).toBe(true);
  expect(selectMeetingById(getState(), 5)?.can_edit).toBe(false);

  dispatch(meetingUpserted({ id: 5, leave_keeps_notebook_access: false }));
  await dispatch(leaveMeeting(5));
  expect(selectMeetingById(getState(), 5)).toBeNull();
});

test('posting a note again uses the same idempotency key if the first request may have reached the server', async () => {
  // An error without an HTTP status doesn't tell whether the server has received the request, so
  // the next attempt must repeat the key.
  const send = vi.spyOn(service, 'sendToChat').mockRejectedValueOnce(new AiNotepadApiError('unknown_error', ''));
  expect(await dispatch(sendMeetingToChat(5, 3, ['summary']))).toBe(false);
  // After a gateway timeout, the request may have reached the server.
  send.mockRejectedValueOnce(new AiNotepadApiError('unknown_error', '', { status: 504 }));
  await dispatch(sendMeetingToChat(5, 3, ['summary']));
  // A 403 is a definite answer. This third request still carries the old key, because it was sent
  // before the refusal was known. Only the fourth gets a new one.
  send.mockRejectedValueOnce(new AiNotepadApiError('forbidden', '', { status: 403 }));
  await dispatch(sendMeetingToChat(5, 3, ['summary']));
  send.mockResolvedValue(undefined);
  expect(await dispatch(sendMeetingToChat(5, 3, ['summary']))).toBe(true);
  // The spy also records calls that were rejected, so there are four. The key is in the third
  // argument of each.
  const [lost, late, refused, sent] = send.mock.calls.map(([, , delivery]) => delivery.client_uuid);
  expect([late === lost, refused === lost, sent === lost]).toEqual([true, true, false]);
});
