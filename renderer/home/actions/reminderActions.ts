/*
 * Builds the actions for the reminders in the Today panel. Opening and snoozing need the message
 * of a reminder and do nothing without one, while finishing needs only the reminder's id. Changes
 * on the server run in runTodayAction and are repeated when the response is lost, and the row is
 * removed only after they have succeeded.
 */
import { openReminderDialogAsync, refreshReminders } from '../../chats/views/saved/reminderThunks';
import { translator } from '../../foundation/text/translator';
import { chatService } from '../../server/chatService/chatService';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { requireResponse } from '../../server/requireResponse';
import { homeAccountKey } from '../homeAccountKey';
import { homeActions } from '../homeSlice';
import { hiddenRemindersDay, hideReminder } from '../rules/todayLocalKeys';
import type { TodayReminderEntry } from '../todayModel';
import type { ActionTools, ReminderActions } from './todayActions';

const TAG = '[Today/reminders]';

/** Returns the message to which a reminder belongs. Null when it belongs to none. */
function messageOf({ reminder }: TodayReminderEntry): { roomId: string | number; serverId: number } | null {
  const { room_id: roomId, message_id: serverId } = reminder;
  // Both ids are needed. Room 7 with message 9 gives { roomId: 7, serverId: 9 }, but a missing or
  // zero id on either side gives null.
  return roomId && serverId ? { roomId, serverId } : null;
}

export function reminderActions({ runner, schedule, open, dispatch, getState }: ActionTools): ReminderActions {
  const { runTodayAction, tell, rowsHaveMoved } = runner;
  const token = () => getState().auth.sessionId;
  const remove = ({ reminder }: TodayReminderEntry) => {
    // Takes the reminder out of the store directly, without waiting for a reload. The rows below
    // it move up, so the runner must be told right after.
    dispatch(homeActions.reminderRemoved({ account: homeAccountKey(getState()), id: reminder.id }));
    rowsHaveMoved();
  };

  return {
    onOpen(entry) {
      const message = messageOf(entry);
      if (!message) return;
      const { roomId, serverId } = message;
      // For room 7 and message 9 this opens /apps/chat/rooms/7?message=9#message-9.
      open(`/apps/chat/rooms/${roomId}?message=${serverId}#message-${serverId}`);
    },
    onSnooze(entry, preset) {
      const message = messageOf(entry);
      if (!message) return;
      void runTodayAction(async (isHere) => {
        const { roomId, serverId } = message;
        const send = () => chatService.setMessageReminder(token(), roomId, serverId, preset);
        // Comes before the removal, so an error here leaves the reminder in the list.
        const response = requireResponse(await repeatUntilKnown({ tag: TAG, send }));
        if (!isHere()) return;
        remove(entry);
        tell(response.message || translator.__('home_reminder_snoozed'));
        dispatch(refreshReminders());
      });
    },
    onSnoozeCustom(entry) {
      const message = messageOf(entry);
      if (message) void dispatch(openReminderDialogAsync(message));
    },
    onDone(entry) {
      // For a delivered reminder no request is sent. It is recorded as hidden for the schedule's
      // day, and TodayContainer leaves out the reminders that are recorded for that day.
      if (entry.delivered) {
        hideReminder(hiddenRemindersDay(schedule, Date.now()), entry.reminder.id);
        remove(entry);
        return;
      }
      void runTodayAction(async (isHere) => {
        const send = () => chatService.cancelReminder(token(), entry.reminder.id);
        // If the first response was lost, the repeat may find the reminder already deleted. With
        // `isDeletion`, a 404 then counts as success.
        await repeatUntilKnown({ tag: TAG, isDeletion: true, send });
        if (!isHere()) return;
        remove(entry);
        dispatch(refreshReminders());
      });
    },
  };
}
