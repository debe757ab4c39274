import { parseSendAtLocal } from '../../../composer/scheduled/scheduleTimes';
import { busyKey } from '../../../foundation/busyKey';
import { log } from '../../../foundation/log/log';
import type { AppThunk } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import { showToast } from '../../../foundation/utils/showToast';
import { refreshHomePart } from '../../../home/loadHomePart';
import { failureWords, toServerRefusal } from '../../../server/chatAdapters/failures';
import { toReminderRow } from '../../../server/chatAdapters/listRows';
import type { ReminderRow } from '../../../server/chatAdapters/records';
import { eachOf, filledTextOrNull, isPayload, numberOrNull } from '../../../server/chatAdapters/valueRules';
import { chatService } from '../../../server/chatService/chatService';
import { requireResponse } from '../../../server/requireResponse';
import { openMessageInRoom } from '../../lifecycle/openMessageInRoom';
import { reminderSetLabel } from '../../wording/reminderLabels';
import { selectOpenChatView } from '../chatViewsSlice';
import { changeLists, trackListRequest } from '../shared/listChanges';
import { trackRequests } from '../shared/pagedList';
import { runSavedOperation, showRefusalToast } from './runSavedOperation';
import { savedActions as actions, selectReminderDialog } from './savedSlice';

interface RemindedMessage {
  roomId: number | string;
  serverId: number | string;
}

const startRequest = trackRequests(() => null);

export const loadReminders = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const isCurrent = startRequest(getState, false);
  dispatch(actions.remindersLoadStarted());
  const reading = trackListRequest();
  try {
    const response = requireResponse(await chatService.listReminders(getState().auth.sessionId));
    if (!isCurrent()) return;
    const rows = eachOf(response.reminders, toReminderRow);
    dispatch(reading.take(actions.remindersLoaded({ rows, hasMore: Boolean(response.has_more) })));
  } catch (failure) {
    if (!isCurrent()) return;
    log.warn('[saved/reminders]', failure);
    dispatch(actions.remindersLoadFailed({ error: toServerRefusal(failure).message }));
  } finally {
    reading.end();
  }
};

/**
 * Called when the reminders have changed. Loads them again at once if their view is open, and otherwise when the user
 * opens it.
 */
export const refreshReminders = (): AppThunk => (dispatch, getState) => {
  dispatch(actions.remindersStale());
  dispatch(refreshHomePart('reminders'));
  if (selectOpenChatView(getState()) === 'saved') void dispatch(loadReminders());
};

const reminderSet =
  (response: unknown): AppThunk =>
  (dispatch) => {
    const { reminder, message, confirmation } = isPayload(response) ? response : {};
    const note = filledTextOrNull(message) ?? filledTextOrNull(confirmation);
    showToast(reminderSetLabel(note, toReminderRow(reminder)?.remindAt), 'success');
    dispatch(refreshReminders());
  };

/**
 * Sets a reminder for a time that the server knows by its name, for example `in_1_hour`. Resolves to true when the
 * reminder was set.
 */
export const remindMessageAsync =
  ({ roomId: room, serverId: message, preset }: RemindedMessage & { preset: string }): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    const roomId = numberOrNull(room);
    const serverId = numberOrNull(message);
    if (roomId === null || serverId === null) return false;
    return dispatch(
      runSavedOperation({
        tag: '[saved/remind]',
        ask: (token) => chatService.setMessageReminder(token, roomId, serverId, preset),
        onDone: (response) => dispatch(reminderSet(response)),
      }),
    );
  };

export const openReminderDialogAsync =
  ({ roomId: room, serverId: message }: RemindedMessage): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const roomId = numberOrNull(room);
    const serverId = numberOrNull(message);
    if (roomId !== null && serverId !== null) dispatch(actions.reminderDialogOpened({ roomId, serverId }));
  };

export const closeReminderDialog = () => actions.reminderDialogClosed();

/** Sets a reminder at the time from the dialog. Resolves to true when it was set. */
export const saveCustomReminderAsync =
  (localTime: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const dialog = selectReminderDialog(getState());
    if (!dialog || dialog.saving) return false;
    const time = parseSendAtLocal(localTime);
    if (time === null) {
      dispatch(actions.reminderDialogFailed(translator.__('chat_remind_pick_invalid')));
      return false;
    }
    dispatch(actions.reminderDialogSaving());
    const { roomId, serverId } = dialog;
    return dispatch(
      runSavedOperation({
        tag: '[saved/remind-at]',
        ask: (token) => chatService.setMessageReminder(token, roomId, serverId, { at: new Date(time).toISOString() }),
        onDone: (response) => {
          dispatch(actions.reminderDialogClosed());
          dispatch(reminderSet(response));
        },
        onFailed: (failure) => {
          const error = failureWords(failure);
          dispatch(actions.reminderDialogFailed(error));
        },
      }),
    );
  };

export const cancelReminderRowAsync =
  ({ id }: ReminderRow): AppThunk<Promise<boolean>> =>
  (dispatch) =>
    dispatch(
      runSavedOperation({
        tag: '[saved/cancel-reminder]',
        busy: busyKey('reminder', id),
        ask: (token) => chatService.cancelReminder(token, id),
        isDeletion: true,
        onDone: () => {
          dispatch(changeLists(actions.reminderRemoved(id)));
          dispatch(refreshHomePart('reminders'));
        },
        onFailed: (failure) => {
          if (toServerRefusal(failure).code === 'reminder_not_found')
            dispatch(changeLists(actions.reminderRemoved(id)));
          showRefusalToast(failure);
        },
      }),
    );

export const openReminderRow =
  ({ available, roomId, messageId }: ReminderRow): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (available) await dispatch(openMessageInRoom({ roomId, messageId }));
  };
