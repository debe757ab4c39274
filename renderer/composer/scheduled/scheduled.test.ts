// @vitest-environment jsdom
import '../../app/lateBoundBundles';
import '../joinRealtime';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { MINUTE_MS } from '../../../common/durations';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { draftEntries } from '../../chats/views/drafts/draftEntries';
import { Conf } from '../../foundation/config/Conf';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { announce } from '../../realtime/featureHooks';
import type { ScheduledMessage } from '../../server/chatAdapters/records';
import { aChat } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import * as service from '../../server/chatService/composerExtras';
import { answerComposerConfirm } from '../confirm/composerConfirm';
import {
  loadScheduledAsync,
  loadScheduledIfStaleAsync,
  onScheduledMessagesChanged,
  resetScheduledState,
} from './loadScheduledAsync';
import {
  cancelScheduledAsync,
  changeScheduledEdit,
  closeScheduledEdit,
  openScheduledPanel,
  saveScheduledEditAsync,
  scheduleMessageAsync,
  sendScheduledNowAsync,
  startScheduledEdit,
} from './scheduledActions';
import { selectScheduledRoom } from './scheduledSelectors';
import {
  formatSendAtLocal,
  minSendAtLocal,
  parseSendAtLocal,
  presetSendAt,
  type SchedulePreset,
  timeZoneDisplayName,
} from './scheduleTimes';

/**
 * The tests share the app's store, so state from one test would reach the next if `beforeEach`
 * didn't call `startAnew`.
 */
const { dispatch, getState } = store;
/**
 * A Monday, 08:00 in New York, which is four hours behind UTC in June. The presets and the local
 * times below depend on both.
 */
const NOW = Date.parse('2024-06-03T12:00:00Z');
const at = (minutes: number) => new Date(NOW + minutes * MINUTE_MS).toISOString();
/**
 * Builds a message as the server sends it. `members` is spread last, so it can override any
 * default, such as the status or the time.
 */
const payload = (id: number, members: object = {}) => ({
  id,
  room_id: 5,
  body: `Later ${id}`,
  send_at: at(60),
  status: 'scheduled',
  ...members,
});
const room = () => selectScheduledRoom(getState(), 5);
/**
 * With the default response this is message 1, although the server lists message 2 first.
 */
const first = () => room().items[0] as ScheduledMessage;
const list = vi.fn();

/** Simulates a restart: only data that is stored on the device remains. */
function startAnew() {
  endSession();
  // Due timers, running loads and load times live in module variables outside the store, so they
  // need their own reset.
  resetScheduledState();
  dispatch({ type: 'navigation/resetStates' });
  // The same user signs in again, so that entries stored per account are found after the simulated
  // restart.
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
}

beforeEach(() => {
  // The fake clock also sets `Date.now()`, so presets, freshness checks and due timers all start
  // from `NOW`.
  vi.useFakeTimers({ now: NOW });
  // Storage is emptied only here and not in `startAnew`. A test that calls `startAnew` itself
  // therefore still finds what it stored before.
  localStorage.clear();
  startAnew();
  vi.spyOn(Conf, 'Get').mockReturnValue({ UserTimeZone: 'America/New_York' } as Conf);
  // The reset also drops call counts and one-time responses left by the previous test. The entry
  // without an ID must not appear in the loaded list.
  list.mockReset().mockResolvedValue({ scheduled_messages: [payload(2), payload(1), { body: 'no id' }] });
  vi.spyOn(service, 'listScheduledMessages').mockImplementation(list);
});

// The day is counted in New York. At 02:00 UTC on June 3 it is still 22:00 on June 2 there, so
// "tomorrow" is June 3, and 09:00 is 13:00 UTC. On a Monday, the next Monday is seven days ahead,
// not zero. In the last row the clocks change overnight, so 09:00 is 13:00 UTC and not 14:00.
test.each<[SchedulePreset, string, string]>([
  ['in_1_hour', '2024-06-03T12:34:00Z', '2024-06-03T13:34:00Z'],
  ['tomorrow_9', '2024-06-03T02:00:00Z', '2024-06-03T13:00:00Z'],
  // 2024-06-03 is a Monday. Daylight saving time begins on 2024-03-10.
  ['next_monday_9', '2024-06-03T12:00:00Z', '2024-06-10T13:00:00Z'],
  ['next_monday_9', '2024-06-02T12:00:00Z', '2024-06-03T13:00:00Z'],
  ['tomorrow_9', '2024-03-09T20:00:00Z', '2024-03-10T13:00:00Z'],
])('when the user chooses the preset %s at %s, the message is due at %s', (preset, now, then) => {
  expect(new Date(presetSendAt(preset, Date.parse(now))).toISOString()).toBe(then.replace('Z', '.000Z'));
});

it('converts between timestamps and the values of a date and time field', () => {
  expect([formatSendAtLocal(NOW), minSendAtLocal(NOW)]).toEqual(['2024-06-03T08:00', '2024-06-03T08:01']);
  expect(parseSendAtLocal('2024-06-03T08:00')).toBe(NOW);
  // June 31 has the right format, but it rolls over to July 1 and then no longer matches the text.
  // The other three already fail the format check.
  for (const text of ['', '2024-06-31T08:00', '2024-6-3T8:00', '2024-06-03T08:00:00']) {
    expect(parseSendAtLocal(text)).toBeNull();
  }
  expect(timeZoneDisplayName('America/Argentina/Buenos_Aires')).toMatch(/^Argentina .*\(Buenos Aires\)$/);
  // "UTC" has no slash, so no city is added. An unknown zone makes `Intl.DateTimeFormat` throw,
  // and the zone ID itself is returned.
  expect([timeZoneDisplayName('UTC'), timeZoneDisplayName('Nowhere/At_All')]).toEqual([
    expect.stringMatching(/GMT|UTC|Universal/),
    'Nowhere/At_All',
  ]);
});

describe('loading scheduled messages', () => {
  it('does not request the scheduled messages again until one of them is due', async () => {
    list.mockResolvedValue({ scheduled_messages: [payload(2, { send_at: at(120) }), payload(1, { status: 'sent' })] });
    // Both calls start before a response arrives, so the second gets the promise of the first and
    // one request goes out. The message that was already sent is left out of the list.
    await Promise.all([dispatch(loadScheduledAsync(5)), dispatch(loadScheduledAsync(5))]);
    expect([list.mock.calls.length, room().items.map(({ id }) => id)]).toEqual([1, [2]]);
    await dispatch(loadScheduledIfStaleAsync(5));
    expect(list).toHaveBeenCalledTimes(1);
    // The timer is set to the due time plus `LOOK_AFTER_DUE_MS`: 120 minutes and 5000 ms. This
    // stops one millisecond short of it, and the next step reaches it.
    await vi.advanceTimersByTimeAsync(120 * MINUTE_MS + 4999);
    expect(list).toHaveBeenCalledTimes(1);
    await vi.advanceTimersByTimeAsync(1);
    expect(list).toHaveBeenCalledTimes(2);
  });

  it('after the first event about changed scheduled messages, no longer reloads them by timer', async () => {
    await dispatch(loadScheduledAsync(5));
    // The first event marks the account as one that receives events and stops the due timer. Room
    // 5 is loaded, so it is requested again, which makes two requests. Room 6 was never loaded and
    // is ignored.
    dispatch(onScheduledMessagesChanged({ room_id: 5 }));
    dispatch(onScheduledMessagesChanged({ room_id: 6 }));
    await vi.advanceTimersByTimeAsync(0);
    expect(list).toHaveBeenCalledTimes(2);
    // Both messages fall due after 60 minutes, but no timer is left to fire. The list also still
    // counts as fresh after five hours, because events would have reported a change.
    await vi.advanceTimersByTimeAsync(300 * MINUTE_MS);
    await dispatch(loadScheduledIfStaleAsync(5));
    expect(list).toHaveBeenCalledTimes(2);
  });

  it('when the scheduled messages cannot be loaded, shows those that were loaded before, or an error if there are none', async () => {
    list.mockRejectedValueOnce({ error: { code: 'no', message: 'Not now.' } });
    await dispatch(loadScheduledAsync(5));
    expect(room()).toMatchObject({ status: 'failed', error: 'Not now.' });
    await dispatch(loadScheduledAsync(5));
    // An empty response is handled as a failure without an error text. Since the load before it
    // succeeded, the room stays ready and keeps its messages.
    list.mockResolvedValueOnce(undefined);
    await dispatch(loadScheduledAsync(5));
    expect(room()).toMatchObject({ status: 'ready', error: null, items: [{ id: 1 }, { id: 2 }] });
  });
});

describe('scheduling a message', () => {
  const schedule = (minutes: number, body = 'Later') =>
    dispatch(scheduleMessageAsync({ chatId: 'G5', roomId: 5, body, sendAtMs: NOW + minutes * MINUTE_MS }));

  // 0.9 minutes is refused here, while a test below schedules 0.95 minutes ahead, so the limit is
  // slightly less than the full minute in the error text. `NaN` is what `scheduleDraft` passes
  // when no valid time was chosen.
  test.each([
    [60, ' ', 'Write the message to schedule.'],
    [0.9, 'Later', 'Pick a time at least a minute from now.'],
    [Number.NaN, 'Later', 'Pick a time at least a minute from now.'],
  ])(
    'scheduling a message %d minutes ahead with the text "%s" fails with the error "%s"',
    async (minutes, body, error) => {
      expect(await schedule(minutes, body)).toBe(false);
      expect(getState().composer.scheduling).toEqual({ G5: { submitting: false, error } });
    },
  );

  it('shows a newly scheduled message, even if an older response without this message arrives later', async () => {
    const create = vi.spyOn(service, 'createScheduledMessage').mockResolvedValue({ scheduled_message: payload(9) });
    // This response is already on its way when the message is scheduled and takes 100 ms, so it
    // doesn't contain message 9.
    list.mockImplementationOnce(async () => {
      await new Promise((resolve) => setTimeout(resolve, 100));
      return { scheduled_messages: [] };
    });
    void dispatch(loadScheduledAsync(5));
    expect(await schedule(0.95)).toBe(true);
    expect(create.mock.calls[0]?.[2]).toMatchObject({ body: 'Later', sendAt: at(0.95) });
    list.mockResolvedValue({ scheduled_messages: [payload(9)] });
    // After 100 ms the old response arrives and is dropped, because the room's change count has
    // moved on since the request. The reload was waiting for that request and now sends the second
    // one, which returns message 9.
    await vi.advanceTimersByTimeAsync(200);
    expect([room().items.map(({ id }) => id), list.mock.calls.length]).toEqual([[9], 2]);
  });
});

it('does not schedule a message twice if the response is lost', async () => {
  const create = vi.spyOn(service, 'createScheduledMessage').mockRejectedValue(new TypeError('Failed to fetch'));
  // Both messages are due at the requested time, but only message 9 has the text "Later". It is
  // taken as proof that the server received the request, so the result is true after a single
  // create call.
  list.mockResolvedValue({ scheduled_messages: [payload(8), payload(9, { body: 'Later' })] });
  const sendAtMs = NOW + 60 * MINUTE_MS;
  const scheduling = dispatch(scheduleMessageAsync({ chatId: 'G5', roomId: 5, body: 'Later', sendAtMs }));
  // A second attempt for the same chat is refused while the first is still under way.
  expect(await dispatch(scheduleMessageAsync({ chatId: 'G5', roomId: 5, body: 'Later', sendAtMs }))).toBe(false);
  await vi.advanceTimersByTimeAsync(10_000);
  expect([await scheduling, create.mock.calls.length]).toEqual([true, 1]);
});

it('when scheduling is tried again after a failure and the response is lost, finds the message on the server by its new time', async () => {
  const create = vi.spyOn(service, 'createScheduledMessage').mockRejectedValue({ status: 500 });
  list.mockResolvedValue({ scheduled_messages: [] });
  const scheduleInOneHour = () =>
    dispatch(scheduleMessageAsync({ chatId: 'G5', roomId: 5, body: 'Later', sendAtMs: Date.now() + 60 * MINUTE_MS }));
  // This attempt asks for minute 60 and fails, as the message isn't in the list either. The clock
  // has then moved on by a minute, so the second attempt asks for minute 61.
  const first = scheduleInOneHour();
  await vi.advanceTimersByTimeAsync(MINUTE_MS);
  expect(await first).toBe(false);
  // The message enters the list at the moment of the request, as if the server had stored it and
  // only the response had been lost.
  create.mockImplementation(async () => {
    list.mockResolvedValue({ scheduled_messages: [payload(9, { body: 'Later', send_at: at(61) })] });
    throw new TypeError('Failed to fetch');
  });
  const second = scheduleInOneHour();
  await vi.advanceTimersByTimeAsync(MINUTE_MS);
  expect([await second, create.mock.calls.length]).toEqual([true, 2]);
});

describe('changing a scheduled message', () => {
  // The arrow function returns the promise, so each test in this group starts with messages 1 and
  // 2 loaded.
  beforeEach(() => dispatch(loadScheduledAsync(5)));

  it('keeps the time of a scheduled message when only its text is edited', async () => {
    const update = vi.spyOn(service, 'updateScheduledMessage').mockResolvedValue({ scheduled_message: payload(1) });
    dispatch(startScheduledEdit(first()));
    dispatch(changeScheduledEdit({ text: ' New ' }));
    expect(await dispatch(saveScheduledEditAsync(5))).toBe(true);
    // The text is trimmed before it is sent. The time is left undefined because the user didn't
    // touch it.
    expect(update.mock.calls[0]?.[2]).toEqual({ body: 'New', sendAt: undefined });
    expect(getState().scheduled.editing).toBeNull();
  });

  it('if a scheduled message was also changed on another device, saves only the fields that the user has changed here', async () => {
    const update = vi.spyOn(service, 'updateScheduledMessage').mockResolvedValue({ scheduled_message: payload(1) });
    const later = formatSendAtLocal(NOW + 90 * MINUTE_MS);
    // One round changes only the time, one only the text and one nothing.
    const changes = [{ sendAtLocal: later }, { text: 'New' }, {}];
    for (const change of changes) {
      list.mockResolvedValue({ scheduled_messages: [payload(1)] });
      await dispatch(loadScheduledAsync(5));
      dispatch(startScheduledEdit(first()));
      // The other device's change arrives after the edit was opened. The fields must be compared
      // with the values at opening; compared with this newer list, untouched fields would look
      // changed and overwrite the other device's values.
      list.mockResolvedValue({ scheduled_messages: [payload(1, { body: 'From the phone', send_at: at(120) })] });
      await dispatch(loadScheduledAsync(5));
      dispatch(changeScheduledEdit(change));
      expect(await dispatch(saveScheduledEditAsync(5))).toBe(true);
    }
    // There are three rounds but two requests: saving without a change succeeds without calling
    // the server.
    expect(update.mock.calls.map(([, , sent]) => sent)).toEqual([{ sendAt: at(90) }, { body: 'New' }]);
  });

  it('when the user edits a scheduled message that could not be sent, asks for a new time', async () => {
    // The stored time is five minutes in the past, so saving must fail even though the user has
    // changed nothing.
    list.mockResolvedValue({ scheduled_messages: [payload(1, { status: 'failed', send_at: at(-5) })] });
    await dispatch(loadScheduledAsync(5));
    dispatch(startScheduledEdit(first()));
    expect(await dispatch(saveScheduledEditAsync(5))).toBe(false);
    expect(getState().scheduled.editing?.error).toBe('Pick a time at least a minute from now.');
  });

  test.each([
    ['saved', () => Promise.resolve({ scheduled_message: payload(1) })],
    ['refused', () => Promise.reject({ error: { code: 'no', message: 'No.' } })],
  ])(
    'when the edit of one scheduled message is %s, keeps the unfinished edit of another one',
    async (_name, respond) => {
      vi.spyOn(service, 'updateScheduledMessage').mockImplementation(respond as never);
      const [one, two] = room().items as [ScheduledMessage, ScheduledMessage];
      dispatch(startScheduledEdit(one));
      dispatch(changeScheduledEdit({ text: 'New' }));
      const saving = dispatch(saveScheduledEditAsync(5));
      // Lets the save get under way, so that the second edit is opened while the first is still
      // unfinished.
      await Promise.resolve();
      dispatch(startScheduledEdit(two));
      dispatch(changeScheduledEdit({ text: 'Not finished' }));
      await saving;
      // The result belongs to message 1, so neither its error nor its end may touch the open edit
      // of message 2.
      expect(getState().scheduled.editing).toMatchObject({
        id: two.id,
        text: 'Not finished',
        saving: false,
        error: null,
      });
    },
  );

  it('a click on "Send now" sends a scheduled message immediately, or shows why the server refuses', async () => {
    const send = vi.spyOn(service, 'sendScheduledMessageNow');
    send.mockRejectedValueOnce({ error: { code: 'no', message: 'Archived.' } });
    expect(await dispatch(sendScheduledNowAsync(first()))).toBe(false);
    // After a refusal the row is no longer busy and shows the error under its message ID. The
    // successful attempt below removes that error again.
    expect(getState().scheduled).toMatchObject({ busy: [], rowErrors: { 1: 'Archived.' } });
    send.mockResolvedValue({ scheduled_message: payload(1, { status: 'sent' }) });
    list.mockResolvedValue({ scheduled_messages: [payload(2)] });
    expect(await dispatch(sendScheduledNowAsync(first()))).toBe(true);
    expect([room().items.map(({ id }) => id), getState().scheduled.rowErrors]).toEqual([[2], {}]);
  });

  it('after a restart, tells the user once that scheduled messages have failed, even in an archived channel', async () => {
    dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5, name: 'Launch' }) }));
    // Stored entries need a chat ID, and chat G5 wasn't in the store yet when `beforeEach` loaded
    // the list.
    await dispatch(loadScheduledAsync(5));
    startAnew();
    const archived = { id: 5, room_type: 'channel', name: 'Launch', archived: true, can_send_im: false };
    vi.spyOn(chatService, 'getRoom').mockResolvedValue(archived as never);
    const showToast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
    list.mockResolvedValue({
      scheduled_messages: [payload(1, { status: 'failed' }), payload(2, { status: 'failed' })],
    });
    // The second round checks that the failure isn't reported again: a single toast is expected
    // for two failed messages and two announcements.
    for (let start = 0; start < 2; start += 1) {
      dispatch(announce('chatConfigLoaded', {} as never));
      await vi.advanceTimersByTimeAsync(2000);
    }
    expect(showToast.mock.calls).toMatchObject([["Launch: A scheduled message couldn't be sent.", 'warning', {}]]);
    // The texts of both failed messages end up together in one draft of the archived channel.
    expect(draftEntries(getState(), {}, [])).toMatchObject([{ isClosed: true, text: 'Later 1 Later 2' }]);
  });

  it('if a scheduled message is sent while the user is editing it, moves the edited text to the composer', async () => {
    dispatch(startScheduledEdit(first()));
    dispatch(changeScheduledEdit({ text: 'Corrected' }));
    startAnew();
    // The restart emptied the store. Without this chat, `returnCorrectionsToComposer` would find
    // no chat ID and leave the edit in storage.
    dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5 }) }));
    // Message 1 is missing from the list, which is how the client learns that it went out.
    list.mockResolvedValue({ scheduled_messages: [payload(2)] });
    await dispatch(loadScheduledAsync(5));
    expect(getState().scheduled.editing).toBeNull();
    expect(getState().chats.byId.get('G5')?.messageBody).toBe('Corrected');
  });

  it('if the response to an edit is lost, does not move the text to the composer after the server has sent it', async () => {
    dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5 }) }));
    dispatch(startScheduledEdit(first()));
    dispatch(changeScheduledEdit({ text: 'Corrected' }));
    vi.spyOn(service, 'updateScheduledMessage').mockRejectedValue(new TypeError('Failed to fetch'));
    // The server did save the edit. Once this list is loaded, the message's text equals the stored
    // edit, so the stored edit is deleted. When the message later disappears from the list,
    // nothing is left to move to the composer.
    list.mockResolvedValue({ scheduled_messages: [payload(1, { body: 'Corrected' })] });
    expect(await dispatch(saveScheduledEditAsync(5))).toBe(false);
    await vi.advanceTimersByTimeAsync(0);
    list.mockResolvedValue({ scheduled_messages: [] });
    await dispatch(loadScheduledAsync(5));
    expect(getState().chats.byId.get('G5')?.messageBody).toBeFalsy();
  });

  it('cancels a scheduled message only if the user confirms it', async () => {
    const cancel = vi.spyOn(service, 'cancelScheduledMessage').mockResolvedValue();
    for (const isAgreed of [false, true]) {
      // The promise isn't awaited yet, because it settles only after the confirmation below is
      // answered.
      const done = dispatch(cancelScheduledAsync(first()));
      expect(getState().composer.confirm?.kind).toBe('cancel_scheduled');
      dispatch(answerComposerConfirm(isAgreed));
      expect(await done).toBe(isAgreed);
      expect(cancel).toHaveBeenCalledTimes(isAgreed ? 1 : 0);
    }
  });

  it('when another chat is opened, closes the panel of scheduled messages but keeps an unsaved edit', async () => {
    dispatch(openScheduledPanel({ chatId: 'G5', roomId: 5 }));
    dispatch(startScheduledEdit(first()));
    dispatch(changeScheduledEdit({ text: 'Corrected' }));
    // Selecting the chat that the panel belongs to leaves the panel open.
    dispatch(navigationSliceActions.selectChat('G5'));
    expect(getState().scheduled.panel).toEqual({ chatId: 'G5', roomId: 5 });
    dispatch(changeScheduledEdit({ sendAtLocal: '2031-01-01T09:00' }));
    dispatch(navigationSliceActions.closeSidePanels());
    expect(getState().scheduled).toMatchObject({ panel: null, editing: { sendAtLocal: '2031-01-01T09:00' } });
    dispatch(openScheduledPanel({ chatId: 'G5', roomId: 5 }));
    // Another chat closes both the panel and the edit in the store, but the stored text remains,
    // and the restart below reads it back.
    dispatch(navigationSliceActions.selectChat('G6'));
    expect(getState().scheduled).toMatchObject({ panel: null, editing: null });
    startAnew();
    await dispatch(loadScheduledAsync(5));
    dispatch(startScheduledEdit(first()));
    expect(getState().scheduled.editing?.text).toBe('Corrected');
    // Closing the edit explicitly discards the stored text, so the next edit starts from the
    // message's own text.
    dispatch(closeScheduledEdit());
    dispatch(startScheduledEdit(first()));
    expect(getState().scheduled.editing?.text).toBe(first().body);
  });
});
