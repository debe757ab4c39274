/*
 * Links a meeting to a customer account, removes that link, or logs the meeting as an activity on
 * an account. Each thunk sends its request with the current session ID, pushes the result into the
 * store with `meetingPushed`, and then reports it in a toast. An answer that arrives after the
 * user's session has ended changes nothing in the store and shows no toast.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { showToast, type ToastOptions } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingPushed } from '../aiNotepadSlice';
import type { ActivityLogResult } from '../records/accountRecords';
import { selectMeetingById } from '../selectors/meetingSelectors';
import { AiNotepadApiError, apiErrorMessage } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import { sendOnce } from '../service/sendOnce';
import { openZedavCsActivity } from './openZedavCsActivity';

/** The thunks in this file return true on success. They show a toast for success and for failure. */

export const linkMeetingAccountAsync =
  (meetingId: Id, accountId: Id): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // Created before the request, so that the checks after the `await` refer to the session that
    // sent it.
    const stillSignedIn = whileSignedIn(getState);
    try {
      const meeting = await aiNotepadService.linkMeetingAccount(getState().auth.sessionId, meetingId, accountId);
      // False doesn't mean that the server refused. The link may exist there, but its answer no
      // longer belongs to the signed-in user.
      if (!stillSignedIn()) return false;
      // An empty answer still counts as success. The store then stays as it is, and the toast uses
      // the text without a name.
      if (meeting) dispatch(meetingPushed({ meeting }));
      const name = meeting?.account?.name;
      showToast(
        name ? translateFormat('ai_notepad_account_linked_named', { name }) : 'ai_notepad_account_linked',
        'success',
      );
      return true;
    } catch (failure) {
      log.error('[aiNotepad/linkMeetingAccount]', failure);
      // `||` also replaces an empty message with the general text. The error is logged even after
      // the session has ended, but the toast is not shown.
      if (stillSignedIn()) showToast(apiErrorMessage(failure) || 'ai_notepad_account_link_failed', 'error');
      return false;
    }
  };

export const unlinkMeetingAccountAsync =
  (meetingId: Id): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const meeting = await aiNotepadService.unlinkMeetingAccount(getState().auth.sessionId, meetingId);
      if (!stillSignedIn()) return false;
      if (meeting) dispatch(meetingPushed({ meeting }));
      showToast('ai_notepad_account_unlinked', 'success');
      return true;
    } catch (failure) {
      log.error('[aiNotepad/unlinkMeetingAccount]', failure);
      if (stillSignedIn()) showToast(apiErrorMessage(failure) || 'ai_notepad_account_unlink_failed', 'error');
      return false;
    }
  };

function loggedText({ message, activity }: ActivityLogResult): string {
  if (message) return message;
  const name = activity.account?.name;
  return name ? translateFormat('ai_notepad_log_activity_done_named', { name }) : 'ai_notepad_log_activity_done';
}

export const logMeetingActivityAsync =
  (meetingId: Id, accountId: Id): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    // The toast button runs this later, when the thunk has already returned. `openZedavCsActivity`
    // catches its own failures, so the promise can be ignored.
    const opens = (label: string, url: string): ToastOptions => ({
      action: { label, onClick: () => void dispatch(openZedavCsActivity(url)) },
    });
    try {
      const { sessionId } = getState().auth;
      // The IDs become strings, so meeting 7 and meeting '7' give the same parts.
      const result = await sendOnce(['activity', String(meetingId), String(accountId)], (idempotencyKey) =>
        aiNotepadService.logMeetingActivity(sessionId, meetingId, accountId, { idempotencyKey }),
      );
      // Unlike in the other two thunks, an empty answer is a failure here, because the code below
      // needs the activity and its URL. The `catch` block logs it and shows the toast.
      if (!result) throw new AiNotepadApiError('unknown_error', 'no answer');
      if (!stillSignedIn()) return false;
      const { activity } = result;
      const logged = { logged_activity: activity, can_log_activity: false, log_activity_url: null };
      // Pushes only the ID and the three fields that logging changes, not a complete meeting.
      dispatch(meetingPushed({ meeting: { id: meetingId, ...logged } }));
      showToast(loggedText(result), 'success', opens('ai_notepad_log_activity_open', activity.url));
      return true;
    } catch (failure) {
      log.error('[aiNotepad/logMeetingActivity]', failure);
      if (!stillSignedIn()) return false;
      const lacksFields = failure instanceof AiNotepadApiError && failure.code === 'required_fields';
      // The toast offers to finish on the web only if required fields are missing and the stored
      // meeting has a URL. In all other cases `url` is falsy and the toast has no button.
      const url = lacksFields && selectMeetingById(getState(), meetingId)?.log_activity_url;
      const action = url ? opens('ai_notepad_log_activity_finish_on_web', url) : {};
      showToast(apiErrorMessage(failure) || 'ai_notepad_log_activity_failed', 'error', action);
      return false;
    }
  };
