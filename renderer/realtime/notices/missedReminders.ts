/*
 * Asks the server for delivered reminders and passes those that this device hasn't shown to
 * showReminder, which records them in the list of shownReminders. That list must be loaded first,
 * because until then isReminderMissed is false for every reminder. The request runs after the chat
 * configuration has loaded, on 'othersStale' and when a pause ends.
 */
import { log } from '../../foundation/log/log';
import { persistentStorage } from '../../foundation/session/persistentStorage';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { toReminderRow } from '../../server/chatAdapters/listRows';
import { eachOf, isPayload, millisOrNull } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { isMissingOrForbidden } from '../../server/isMissingOrForbidden';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { requireResponse } from '../../server/requireResponse';
import { onRealtime } from '../featureHooks';
import { loadUntilDone } from '../session/resync';
import { showReminder } from './reminderDue';
import { isReminderMissed, loadShownReminders } from './shownReminders';

/**
 * Gives null for a reminder without a delivery time or with an unavailable message. Missing text
 * becomes an empty excerpt, which showReminder replaces with its own words.
 */
function toDelivered(value: unknown) {
  const row = toReminderRow(value);
  const deliveredAt = isPayload(value) ? millisOrNull(value.delivered_at) : null;
  const { id, roomId, messageId, text, available } = row ?? {};
  if (!id || !roomId || !messageId || !available || deliveredAt === null) return null;
  return { reminderId: id, roomId, serverId: messageId, excerpt: text ?? '', deliveredAt };
}

/**
 * Loads and shows the reminders that the user has missed. Resolves to false if the request has failed and must be
 * repeated later.
 */
const tryShowMissedReminders = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  try {
    const response = requireResponse(
      await chatService.listReminders(getState().auth.sessionId, { withDelivered: true }),
    );
    // True ends the repeats, because the answer belongs to a session that is over.
    if (!stillSignedIn()) return true;
    const delivered = eachOf(response.reminders, toDelivered);
    for (const { deliveredAt, ...reminder } of delivered.toSorted(
      (one, other) => one.deliveredAt - other.deliveredAt,
    )) {
      if (isReminderMissed(reminder.reminderId, deliveredAt)) dispatch(showReminder(reminder));
    }
    return true;
  } catch (failure) {
    log.error('[tarnisRealtime/notify] missed reminders', failure);
    // A refusal counts as done, since asking again wouldn't help. Other failures give false and
    // are repeated.
    return isRefused(failure) || isMissingOrForbidden(failure);
  }
};

/**
 * Shows missed reminders. The server sends each reminder only once, so the user misses it during an outage, while the
 * computer sleeps and in do-not-disturb.
 */
const showMissedReminders = () => loadUntilDone('missed reminders', tryShowMissedReminders());

onRealtime(
  'chatConfigLoaded',
  (): AppThunk<Promise<void>> => async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    // loadShownReminders reads this storage, so a list kept from before a restart would be missed
    // without the wait.
    await persistentStorage.restored();
    // A newly created list starts now and has nothing to catch up on, so no request follows.
    if (stillSignedIn() && loadShownReminders(getState())) void dispatch(showMissedReminders());
  },
);
onRealtime('othersStale', showMissedReminders);
onRealtime('pauseEnded', showMissedReminders);
