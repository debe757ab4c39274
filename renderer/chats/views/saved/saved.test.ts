// @vitest-environment jsdom
import { notifications } from '@mantine/notifications';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../../auth/authSlice';
import { KV } from '../../../foundation/KV';
import { store } from '../../../foundation/store/store';
import { announce } from '../../../realtime/featureHooks';
import { toReminderRow, toSavedRow } from '../../../server/chatAdapters/listRows';
import { messagePayload } from '../../../server/chatAdapters/testRecords';
import { chatService } from '../../../server/chatService/chatService';
import { chatViewsActions } from '../chatViewsSlice';
import '../joinRealtime';
import {
  cancelReminderRowAsync,
  loadReminders,
  openReminderDialogAsync,
  remindMessageAsync,
  saveCustomReminderAsync,
} from './reminderThunks';
import { loadSavedView, openSavedRow, removeSavedRowAsync, toggleSavedAsync } from './savedThunks';

/**
 * All tests run against the one app store, so each relies on the reset and the fresh loads in
 * beforeEach rather than on a store of its own.
 */
const { dispatch, getState } = store;
const saved = () => getState().saved;
/**
 * The cast drops the typed signature of the method, so a test can answer with just the fields it
 * needs or with a bare object as the failure.
 */
const service = (name: keyof typeof chatService) => vi.spyOn(chatService, name) as unknown as ReturnType<typeof vi.fn>;
const toasts = () => vi.mocked(notifications.show).mock.calls.map(([{ message }]) => message);

/**
 * The message ID is ten times the entry ID: entry 2 holds message 20. A mix-up of the two kinds of
 * ID would therefore show up in the expected rows.
 */
const savedEntry = (id: number) => ({ id, message: messagePayload({ id: id * 10, room_id: 5 }), room: { id: 5 } });
const savedRow = (id: number) => toSavedRow(savedEntry(id)) as never;
/**
 * `at` is in milliseconds, and null gives a reminder without a time. Each reminder is about
 * message 10, which is also the message of saved entry 1, so one deleted message affects both
 * lists.
 */
const reminder = (id: number, at: number | null) => ({
  id,
  remind_at: at && new Date(at).toISOString(),
  room_id: 5,
  message: messagePayload({ id: 10 }),
});

beforeEach(async () => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  vi.spyOn(notifications, 'show').mockReturnValue('toast');
  service('listSaved').mockResolvedValue({ saved: [savedEntry(2), savedEntry(1)], next_before: null });
  // The times are out of order, with the missing one in the middle, so that the result shows
  // whether the list was sorted.
  service('listReminders').mockResolvedValue({ reminders: [reminder(1, 300), reminder(2, null), reminder(3, 100)] });
  // After these two loads both lists are filled, and `listSaved` has been called once. Tests that
  // count its calls have to include this one.
  await dispatch(loadSavedView());
  await dispatch(loadReminders());
});

describe('the user can save messages for later and remove them from the list', () => {
  it('saves a message only once after a double click, and updates the list of saved messages if it is shown', async () => {
    // Both dispatches happen before any response. The first marks the message as busy before it
    // waits for anything, so the second finds the key, sends nothing and resolves to false.
    const save = service('saveMessage').mockResolvedValue({});
    const request = { roomId: '5', serverId: 30, save: true };
    expect(await Promise.all([dispatch(toggleSavedAsync(request)), dispatch(toggleSavedAsync(request))])).toEqual([
      true,
      false,
    ]);
    // The room ID '5' reaches the service as the number 5, and the busy key is free again. The
    // status is 'idle' instead of 'ready' because the view is closed, so the list is only marked
    // for loading later.
    expect([save.mock.calls, saved().busy, saved().saved.status]).toEqual([[['t', 5, 30]], [], 'idle']);
    expect(toasts()).toEqual(["Saved for later. You'll find it in Saved."]);
    dispatch(chatViewsActions.viewOpened('saved'));
    await dispatch(toggleSavedAsync(request));
    // One call comes from beforeEach and one from the save while the view is open. The first save
    // added none.
    expect(chatService.listSaved).toHaveBeenCalledTimes(2);
  });

  it('keeps a removed message out of the list of saved messages, even if an older response still contains it', async () => {
    service('removeSavedMessage').mockResolvedValue(undefined);
    // The removal runs inside the mocked request, so it falls between the start of the load and
    // its response. That response still contains entry 2, and the load has to apply the removal to
    // it before the rows are stored.
    service('listSaved').mockImplementation(async () => {
      await dispatch(removeSavedRowAsync(savedRow(2)));
      return { saved: [savedEntry(2), savedEntry(1)], next_before: null };
    });
    await dispatch(loadSavedView({ quiet: true }));
    expect(saved().saved.rows.map(({ id }) => id)).toEqual([1]);
  });

  it('removes a message from the list of saved messages if the server responds that it is not saved', async () => {
    // The request asks to save, but the answer says the message is not saved. The answer wins, so
    // message 20, which is entry 2, leaves the list and the toast reports a removal.
    service('saveMessage').mockResolvedValue({ saved: false });
    await dispatch(toggleSavedAsync({ roomId: 5, serverId: 20, save: true }));
    expect(saved().saved.rows.map(({ id }) => id)).toEqual([1]);
    expect(toasts()).toEqual(['Removed from Saved.']);
  });

  it('shows an error when the user saves a message while the server is down', async () => {
    KV.isServerDown = true;
    const isSaved = await dispatch(toggleSavedAsync({ roomId: 5, serverId: 20, save: true }));
    // Reset before the assertions, because a failing one throws and would leave the flag set for
    // the tests that follow.
    KV.isServerDown = false;
    expect(isSaved).toBe(false);
    expect(toasts()).toEqual(['Something went wrong :(']);
  });

  it('keeps the older saved messages when the first page is loaded again', async () => {
    // Counts down from the first ID, newest first: page(70, 5) gives 70, 69, 68, 67 and 66.
    const page = (from: number, count: number) => Array.from({ length: count }, (_, at) => savedEntry(from - at));
    const ids = () => saved().saved.rows.map(({ id }) => id);
    const list = service('listSaved').mockResolvedValueOnce({ saved: page(100, 30), next_before: 71 });
    await dispatch(loadSavedView());
    list.mockResolvedValueOnce({ saved: page(70, 5), next_before: 66 });
    await dispatch(loadSavedView({ more: true }));
    list.mockResolvedValueOnce({ saved: page(101, 30), next_before: 72 });
    await dispatch(loadSavedView({ quiet: true }));
    // The first two loads give 100 to 66. The reload brings 101 to 72, and 71 to 66 must survive
    // it, which makes 36 rows. `nextBefore` must stay 66, since 72 would make the next page start
    // with rows that are already there.
    expect([ids().length, ids()[0], ids().at(-1), saved().saved.nextBefore]).toEqual([36, 101, 66, 66]);
  });

  it.each([
    ['saved', 'saveMessage', () => toggleSavedAsync({ roomId: 5, serverId: 30, save: true })],
    ['removed', 'removeSavedMessage', () => removeSavedRowAsync(savedRow(2))],
    ['cancelled', 'cancelReminder', () => cancelReminderRowAsync(toReminderRow(reminder(1, 300)) as never)],
  ] as const)(
    'shows no error when a message or reminder was %s on the server but the response was lost',
    async (_what, name, change) => {
      // The second attempt is sent after a delay, so the test moves a fake clock forward instead
      // of waiting.
      vi.useFakeTimers();
      const gone = { status: 404, error: { code: 'not_found', message: 'Gone.' } };
      // A 502 doesn't tell whether the server made the change, so the request is sent again. For a
      // removal or cancellation the second answer is a 404, which here means that the first
      // attempt worked, so it has to count as success.
      const send = service(name).mockRejectedValueOnce({ status: 502 });
      if (name === 'saveMessage') send.mockResolvedValueOnce({ saved: true });
      else send.mockRejectedValueOnce(gone);
      const changing = dispatch(change() as never) as unknown as Promise<boolean>;
      await vi.advanceTimersByTimeAsync(1000);
      vi.useRealTimers();
      expect([await changing, toasts().includes('Gone.'), send.mock.calls.length]).toEqual([true, false, 2]);
    },
  );

  // The columns after the failure are the expected number of `unsaveMessage` calls and the entry
  // IDs left in the list. A bare 404 means that the path is unknown, while a 404 with an error
  // code is a real answer about the entry. No response was lost before it, so it counts as a
  // failure and the row stays.
  it.each([
    ['an older server', { status: 404 }, 1, [1]],
    [
      'an entry that no longer exists',
      { status: 404, error: { code: 'saved_not_found', message: 'Gone.' } },
      0,
      [2, 1],
    ],
  ])(
    'to remove a saved message, sends the old request only if the server does not know the new one: %s',
    async (_of, failure, unsaves, left) => {
      service('removeSavedMessage').mockRejectedValue(failure);
      const unsave = service('unsaveMessage').mockResolvedValue({ saved: false });
      await dispatch(removeSavedRowAsync(savedRow(2)));
      expect(unsave).toHaveBeenCalledTimes(unsaves);
      expect(saved().saved.rows.map(({ id }) => id)).toEqual(left);
      expect(toasts()).toEqual(unsaves ? [] : ['Gone.']);
    },
  );

  it('when a saved message is deleted, shows an empty row for it and removes its reminder', async () => {
    // Message 10 belongs to entry 1, the second row. The row keeps its ID but loses its content,
    // and all three reminders go because they are about the same message.
    await dispatch(announce('messageRemoved', { roomId: 5, serverId: 10, removed: null, parentThread: null }));
    const row = saved().saved.rows[1];
    expect(row).toMatchObject({ id: 1, available: false, text: '', roomId: null });
    expect(saved().reminders.rows).toEqual([]);
    // A row without content can't be opened, so no chat gets selected.
    await dispatch(openSavedRow(row as never));
    expect(getState().navigation.selectedChatId).toBe('');
  });
});

describe('the user can set and cancel reminders for messages', () => {
  const ids = () => saved().reminders.rows.map(({ id }) => id);

  it('sorts reminders by their time, and removes them when they are due', async () => {
    // Reminder 3 is due at 100 and reminder 1 at 300. Reminder 2 has no time and comes last.
    expect(ids()).toEqual([3, 1, 2]);
    await dispatch(announce('reminderDue', { roomId: 5, serverId: 10, reminderId: 3 }));
    expect([ids(), saved().reminders.status]).toEqual([[1, 2], 'idle']);
  });

  it('removes a reminder when the user cancels it', async () => {
    service('cancelReminder').mockResolvedValue({ cancelled: true });
    await dispatch(cancelReminderRowAsync(toReminderRow(reminder(1, 300)) as never));
    expect(ids()).toEqual([3, 2]);
  });

  it('when the user cancels a reminder that the server no longer has, removes it and shows the error', async () => {
    service('cancelReminder').mockRejectedValue({
      status: 404,
      error: { code: 'reminder_not_found', message: 'It is gone.' },
    });
    await dispatch(cancelReminderRowAsync(toReminderRow(reminder(1, 300)) as never));
    // Unlike a saved message in the same situation, the reminder leaves the list even though the
    // request counts as failed and its error is shown.
    expect([ids(), toasts()]).toEqual([[3, 2], ['It is gone.']]);
  });

  // The text of the response is trimmed, and a blank one counts as missing. The app then names the
  // time of the reminder, if the response has one. Noon on 2 January falls in 2020 in every time
  // zone, so the pattern doesn't depend on the machine.
  it.each([
    [{ message: ' At nine. ' }, 'At nine.'],
    [
      { message: '  ', reminder: reminder(9, Date.UTC(2020, 0, 2, 12)) },
      expect.stringMatching(/^Reminder set for .*2020/),
    ],
    [{}, 'Reminder set.'],
  ])(
    "after the user has set a reminder, shows the text in the response %j, or the app's own text if the response has none",
    async (response, words) => {
      service('setMessageReminder').mockResolvedValue(response);
      expect(await dispatch(remindMessageAsync({ roomId: 5, serverId: 10, preset: 'in_1_hour' }))).toBe(true);
      expect(toasts()).toEqual([words]);
    },
  );

  it('keeps the dialog open until the server accepts the time of a reminder', async () => {
    // The first request that gets through is refused and later ones succeed. The calls before that
    // must not use up the refusal.
    const set = service('setMessageReminder')
      .mockRejectedValueOnce({ status: 422, error: 'Too far away.' })
      .mockResolvedValue({});
    // No dialog is open yet, so there is no message to set a reminder for, and nothing is sent.
    expect(await dispatch(saveCustomReminderAsync('2030-01-02T09:00'))).toBe(false);
    await dispatch(openReminderDialogAsync({ roomId: 5, serverId: 10 }));
    // An empty value and a day that doesn't exist, 31 February, are both refused before any
    // request.
    for (const wrong of ['', '2030-02-31T09:00']) await dispatch(saveCustomReminderAsync(wrong));
    expect([set.mock.calls, saved().reminderDialog?.error]).toEqual([[], 'Choose a valid date and time.']);
    await dispatch(saveCustomReminderAsync('2030-01-02T09:00'));
    expect(saved().reminderDialog).toMatchObject({ saving: false, error: 'Too far away.' });
    expect(await dispatch(saveCustomReminderAsync('2030-01-02T09:00'))).toBe(true);
    // The entered time is local and is sent as UTC. The pattern leaves the hour and the last digit
    // of the day open because they depend on the time zone of the machine.
    expect(set).toHaveBeenLastCalledWith('t', 5, 10, { at: expect.stringMatching(/^2030-01-0\dT\d\d:00:00.000Z$/) });
    expect(saved().reminderDialog).toBeNull();
  });
});
