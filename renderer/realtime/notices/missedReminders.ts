import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { answered } from '../../server/answered';
import { toReminderRow } from '../../server/chatAdapters/listRows';
import { eachOf, isPayload, millisOrNull } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { isNotGiven } from '../../server/isNotGiven';
import { onRealtime } from '../featureHooks';
import { tellOfReminder } from './reminderDue';
import { beginTelling, isUntold } from './toldReminders';

function toDelivered(value: unknown) {
  const row = toReminderRow(value);
  const deliveredAt = isPayload(value) ? millisOrNull(value.delivered_at) : null;
  const { id, roomId, messageId, text, available } = row ?? {};
  if (!id || !roomId || !messageId || !available || deliveredAt === null) return null;
  return { reminderId: id, roomId, serverId: messageId, excerpt: text ?? '', deliveredAt };
}

/** Reminders fall due at the server, and their event comes once: during an outage, in sleep or in a pause nobody heard it. */
const tellOfMissed = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  try {
    const answer = answered(await chatService.listReminders(getState().auth.sessionId, { withDelivered: true }));
    if (!stillSignedIn()) return;
    const delivered = eachOf(answer.reminders, toDelivered);
    for (const { deliveredAt, ...reminder } of delivered.toSorted(
      (one, other) => one.deliveredAt - other.deliveredAt,
    )) {
      if (isUntold(reminder.reminderId, deliveredAt)) dispatch(tellOfReminder(reminder));
    }
  } catch (failure) {
    if (!isNotGiven(failure)) throw failure;
  }
};

onRealtime(
  'chatConfigRead',
  (): AppThunk => (dispatch, getState) => {
    if (beginTelling(getState())) return dispatch(tellOfMissed());
  },
);
onRealtime('othersStale', tellOfMissed);
onRealtime('pauseEnded', tellOfMissed);
