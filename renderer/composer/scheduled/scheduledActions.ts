import { HOUR_MS } from '../../../common/durations';
import { scheduledTimeLabel } from '../../chats/wording/reminderLabels';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { copyWithToast } from '../../foundation/utils/copyWithToast';
import { showToast } from '../../foundation/utils/showToast';
import { describeFailure, failureWords, toServerRefusal } from '../../server/chatAdapters/failures';
import { isScheduledMessagePending, toScheduledMessage } from '../../server/chatAdapters/messageExtras';
import type { ScheduledMessage } from '../../server/chatAdapters/records';
import { eachOf } from '../../server/chatAdapters/valueRules';
import {
  cancelScheduledMessage,
  createScheduledMessage,
  listScheduledMessages,
  sendScheduledMessageNow,
  updateScheduledMessage,
} from '../../server/chatService/composerExtras';
import { postOrFind } from '../../server/lostResponses/postOrFind';
import { requireResponse } from '../../server/requireResponse';
import { schedulingFinished, schedulingStarted } from '../composerSlice';
import { askComposerConfirm } from '../confirm/composerConfirm';
import { confirmBroadcastIfNeeded } from '../confirm/confirmBroadcastIfNeeded';
import { isLoadingScheduled, loadScheduledAsync, recordScheduledChange, reloadScheduled } from './loadScheduledAsync';
import { readCorrections, saveCorrection } from './savedCorrections';
import {
  busyFinished,
  busyStarted,
  editChanged,
  editClosed,
  editFailed,
  editSaving,
  editStarted,
  panelClosed,
  panelOpened,
  type ScheduledEdit,
  scheduledRemoved,
  scheduledUpserted,
} from './scheduledSlice';
import { formatSendAtLocal, parseSendAtLocal } from './scheduleTimes';

/**
 * Scheduled messages must be at least a minute ahead. Five seconds less are accepted, because the user needs a moment
 * to click.
 */
const SOONEST_MS = 55_000;

type RoomId = number | string;

const isTooSoon = (sendAt: number | null) => sendAt === null || !(sendAt >= Date.now() + SOONEST_MS);
export const openScheduledPanel =
  ({ chatId, roomId }: { chatId: string | null | undefined; roomId: number | null | undefined }): AppThunk =>
  (dispatch) => {
    if (!chatId || typeof roomId !== 'number') return;
    dispatch(panelOpened({ chatId, roomId }));
    void dispatch(loadScheduledAsync(roomId));
  };

export const closeScheduledPanel = () => panelClosed();

/** Shows a scheduled message as the server has returned it after a change, and reloads the list. */
const takeIn =
  (roomId: RoomId, item: ScheduledMessage): AppThunk =>
  (dispatch) => {
    recordScheduledChange(roomId);
    dispatch(scheduledUpserted({ roomId, item }));
    void dispatch(reloadScheduled(roomId));
  };

interface NewSchedule {
  chatId: string;
  roomId: number;
  /** The text, in which mentions look like @[Ana](mention:7). */
  body: string;
  /** NaN when the user has entered no valid time. */
  sendAtMs: number;
  parentMessageId?: number | null;
}

/** Asks the server to send a text later. Returns true when the server has accepted this. */
export const scheduleMessageAsync =
  ({ chatId, roomId, body, sendAtMs, parentMessageId }: NewSchedule): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const refuse = (error: string) => {
      dispatch(schedulingFinished({ chatId, error }));
      return false;
    };
    // Ignores the second click of a double click.
    if (getState().composer.scheduling[chatId]?.submitting) return false;
    if (!body.trim()) return refuse(translator.__('chat_schedule_write_first'));
    if (isTooSoon(sendAtMs)) return refuse(translator.__('chat_schedule_too_soon'));
    const stillSignedIn = whileSignedIn(getState);
    dispatch(schedulingStarted(chatId));
    const isAgreed = await dispatch(confirmBroadcastIfNeeded({ roomId, body }));
    if (!stillSignedIn()) return false;
    if (!isAgreed) {
      dispatch(schedulingFinished({ chatId }));
      return false;
    }
    const token = () => getState().auth.sessionId;
    const listed = () => getState().scheduled.byRoom[roomId]?.items.map(({ id }) => id) ?? [];
    try {
      const item = await postOrFind({
        key: ['scheduled', roomId, body].join('\n'),
        isWanted: stillSignedIn,
        known: () => ({ sendAtMs, ids: listed() }),
        async find(known) {
          const response = requireResponse(await listScheduledMessages(token(), roomId));
          // After a failed attempt, the user may choose "in 1 hour" again, which is now a later time. The server may
          // have stored the message with either time.
          const times: unknown[] = [known.sendAtMs, sendAtMs];
          const isIt = (each: ScheduledMessage) => each.body === body && times.includes(each.sendAt);
          const items = eachOf(response.scheduled_messages, toScheduledMessage);
          return items.find((each) => isIt(each) && !known.ids.includes(each.id)) ?? null;
        },
        async post() {
          const sendAt = new Date(sendAtMs).toISOString();
          const response = await createScheduledMessage(token(), roomId, { body, sendAt, parentMessageId });
          return requireResponse(toScheduledMessage(response?.scheduled_message));
        },
      });
      if (!stillSignedIn()) return false;
      dispatch(takeIn(roomId, item));
      dispatch(schedulingFinished({ chatId }));
      const when = scheduledTimeLabel(item.sendAt ?? sendAtMs);
      showToast(fillTemplate('chat_scheduled_for', { when }), 'success');
      return true;
    } catch (failure) {
      log.warn('[scheduled/schedule]', describeFailure(failure));
      return stillSignedIn() && refuse(toServerRefusal(failure).message ?? translator.__('chat_schedule_failed'));
    }
  };

export const startScheduledEdit =
  ({ id, roomId, body, sendAt }: ScheduledMessage): AppThunk =>
  (dispatch) => {
    const text = dispatch(readCorrections(roomId))[id] ?? body;
    const sendAtLocal = formatSendAtLocal(sendAt ?? Date.now() + HOUR_MS);
    dispatch(editStarted({ id, roomId, text, sendAtLocal, before: { text: body, sendAtLocal } }));
  };

export const changeScheduledEdit =
  (change: Partial<Pick<ScheduledEdit, 'text' | 'sendAtLocal'>>): AppThunk =>
  (dispatch, getState) => {
    const { editing } = getState().scheduled;
    dispatch(editChanged(change));
    if (!editing || change.text === undefined) return;
    const { id, roomId, before } = editing;
    const isChanged = change.text.trim() !== before.text.trim();
    dispatch(saveCorrection(roomId, id, isChanged ? change.text : null));
  };

/** Closes the editor of a scheduled message and deletes the unsaved text. */
export const closeScheduledEdit = (): AppThunk => (dispatch, getState) => {
  const { editing } = getState().scheduled;
  if (editing) dispatch(saveCorrection(editing.roomId, editing.id, null));
  dispatch(editClosed());
};

/**
 * Returns the new time of an edited scheduled message. Null when it is invalid or too soon. Undefined when it is
 * unchanged, unless the message has failed and needs a new time.
 */
function newSendAt(
  stored: ScheduledMessage | undefined,
  { sendAtLocal, before }: ScheduledEdit,
): number | null | undefined {
  if (stored?.status === 'scheduled' && stored.sendAt && sendAtLocal === before.sendAtLocal) return undefined;
  const sendAt = parseSendAtLocal(sendAtLocal);
  return isTooSoon(sendAt) ? null : sendAt;
}

export const saveScheduledEditAsync =
  (roomId: RoomId): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { editing, byRoom } = getState().scheduled;
    if (!editing || editing.saving) return false;
    const { id, text, before } = editing;
    // False when the user has changed the text again or started to edit another message while this edit was being
    // saved. The editor must then stay open.
    const isStillEdited = () => {
      const { editing: now } = getState().scheduled;
      return now?.id === id && now.text === text;
    };
    const refuse = (error: string) => {
      if (isStillEdited()) dispatch(editFailed(error));
      else showToast(error, 'error');
      return false;
    };
    const body = text.trim();
    if (!body) return refuse(translator.__('chat_schedule_write_first'));
    const stored = byRoom[roomId]?.items.find((item) => item.id === id);
    const sendAtMs = newSendAt(stored, editing);
    if (sendAtMs === null) return refuse(translator.__('chat_schedule_too_soon'));
    const stillSignedIn = whileSignedIn(getState);
    // Another device may also have changed the message, so only the fields that were changed on this device are sent.
    const isReworded = body !== before.text.trim();
    if (!isReworded && sendAtMs === undefined) {
      dispatch(closeScheduledEdit());
      return true;
    }
    if (isReworded) {
      const isAgreed = await dispatch(confirmBroadcastIfNeeded({ roomId, body }));
      if (!isAgreed || !stillSignedIn() || !isStillEdited()) return false;
    }
    dispatch(editSaving());
    try {
      const sendAt = sendAtMs === undefined ? undefined : new Date(sendAtMs).toISOString();
      const change = { body: isReworded ? body : undefined, sendAt };
      const response = await updateScheduledMessage(getState().auth.sessionId, id, change);
      if (!stillSignedIn()) return false;
      const item = toScheduledMessage(response?.scheduled_message);
      if (!item) return refuse(translator.__('something_went_wrong'));
      dispatch(takeIn(roomId, item));
      if (dispatch(readCorrections(roomId))[id] === text) dispatch(saveCorrection(roomId, id, null));
      if (isStillEdited()) dispatch(editClosed());
      return true;
    } catch (failure) {
      log.warn('[scheduled/edit]', describeFailure(failure));
      if (!stillSignedIn()) return false;
      void dispatch(reloadScheduled(roomId));
      return refuse(failureWords(failure));
    }
  };

/**
 * Runs `change`, which sends or cancels a scheduled message. Meanwhile, the message is marked as busy, so that a second
 * click does nothing.
 */
const changeOne =
  (item: ScheduledMessage, tag: string, change: (roomId: number) => Promise<boolean>): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { id, roomId } = item;
    if (roomId === null) return false;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(busyStarted(id));
    try {
      return await change(roomId);
    } catch (failure) {
      log.warn(tag, describeFailure(failure));
      if (!stillSignedIn()) return false;
      dispatch(busyFinished({ id, error: failureWords(failure) }));
      void dispatch(reloadScheduled(roomId));
      return false;
    }
  };

const isBusy =
  ({ id, roomId }: ScheduledMessage): AppThunk<boolean> =>
  (_dispatch, getState) =>
    roomId === null || getState().scheduled.busy.includes(id);

export const sendScheduledNowAsync =
  (message: ScheduledMessage): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (dispatch(isBusy(message))) return false;
    const { id } = message;
    const stillSignedIn = whileSignedIn(getState);
    return dispatch(
      changeOne(message, '[scheduled/send-now]', async (roomId) => {
        const response = await sendScheduledMessageNow(getState().auth.sessionId, id);
        if (!stillSignedIn()) return false;
        recordScheduledChange(roomId);
        const item = toScheduledMessage(response?.scheduled_message);
        if (item && isScheduledMessagePending(item)) dispatch(scheduledUpserted({ roomId, item }));
        else if (item) dispatch(scheduledRemoved({ roomId, id }));
        dispatch(busyFinished({ id }));
        void dispatch(reloadScheduled(roomId));
        return item?.status === 'sent';
      }),
    );
  };

export const cancelScheduledAsync =
  (message: ScheduledMessage): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    if (dispatch(isBusy(message)) || !(await dispatch(askComposerConfirm('cancel_scheduled')))) return false;
    const { id } = message;
    // Checks again, because another action on the message may have started while the user was confirming the
    // cancellation.
    if (!stillSignedIn() || dispatch(isBusy(message))) return false;
    return dispatch(
      changeOne(message, '[scheduled/cancel]', async (roomId) => {
        await cancelScheduledMessage(getState().auth.sessionId, id);
        if (!stillSignedIn()) return false;
        recordScheduledChange(roomId);
        dispatch(scheduledRemoved({ roomId, id }));
        dispatch(saveCorrection(roomId, id, null));
        dispatch(busyFinished({ id }));
        if (isLoadingScheduled(roomId)) void dispatch(reloadScheduled(roomId));
        return true;
      }),
    );
  };

export const copyScheduledText =
  ({ text }: ScheduledMessage): AppThunk<Promise<void>> =>
  async () => {
    await copyWithToast(text, 'chat_copied_text');
  };
