// @vitest-environment jsdom

import { beforeEach, expect, it, test, vi } from 'vitest';
import { MINUTE_MS } from '../../../common/durations';
import { authSliceActions } from '../../auth/authSlice';
import { addMessages } from '../../conversation/store/messageUpdates';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { announce } from '../../realtime/featureHooks';
import type { Escalation } from '../../server/chatAdapters/records';
import { aMessage } from '../../server/chatAdapters/testRecords';
import * as extras from '../../server/chatService/composerExtras';
import * as people from '../../server/chatService/people';
import { backupDialogChanged } from '../composerSlice';
import { answerComposerConfirm } from '../confirm/composerConfirm';
import { openBackupDialogForMessage, removeBackupAsync, saveBackupAsync } from './backupActions';
import { resetBackupCaches } from './backupCaches';
import { searchBackupPeopleAsync } from './searchBackupPeopleAsync';
import '../joinRealtime';

/**
 * The tests run the real thunks against the app's store and replace only the server calls and the
 * toast.
 */
const { dispatch, getState } = store;
/**
 * Points to the message `m` that is added before each test: room 5 is its `teamId`, and 77 its
 * `serverId`.
 */
const address = { roomId: 5, serverId: 77 };
const note = (changes: Partial<Escalation> = {}): Escalation => ({
  state: 'pending',
  backupId: 9,
  backupName: 'Ben',
  escalateAt: null,
  escalatedAt: null,
  pendingCount: 1,
  waitLabel: null,
  canCancel: true,
  ...changes,
});
/**
 * The server's form of an escalation, with a nested `backup` and `escalate_at`. The thunks have to
 * convert it before it reaches a message, where the time is called `escalateAt`.
 */
const payload = (at: number) => ({ escalation: { state: 'pending', backup: { id: 9, name: 'Ben' }, escalate_at: at } });
const open = (given: Escalation | null) =>
  dispatch(openBackupDialogForMessage({ ...address, chatId: 'G5', note: given }));
const dialog = () => getState().composer.backupDialog;
const stored = (key = 'm') => getState().messages.byId.get(key)?.escalation;

beforeEach(() => {
  // The tests share these caches and the message 77. A waiting time saved by one test could
  // otherwise be returned in another in place of the estimate.
  resetBackupCaches();
  dispatch({ type: 'navigation/resetStates' });
  // User 7 is the sender of `m` but not of `other`. Rereading an escalation depends on this, since
  // it ignores messages of others.
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(
    addMessages({
      m: aMessage({ id: 'm', serverId: 77, teamId: 5, userId: 7, escalation: note() }),
      other: aMessage({ id: 'other', serverId: 78, teamId: 5, userId: 9 }),
    }),
  );
  vi.spyOn(toasts, 'showToast').mockReturnValue('');
});

// An estimate takes the first choice that covers the remaining time: 90 minutes give 120, and 300
// give 1440. 2880 minutes exceed every choice, so the last one, 1440, is used. A time that has
// passed gives no estimate, which leaves the default of 60. The label "4 hours" takes precedence
// over the 10 minutes that remain.
test.each([
  ['without a backup person', null, 60],
  ['whose backup person is notified in 90 minutes', { escalateAt: 90 * MINUTE_MS }, 120],
  ['whose backup person is notified in 5 hours', { escalateAt: 300 * MINUTE_MS }, 1440],
  ['whose backup person is notified in 2 days', { escalateAt: 2880 * MINUTE_MS }, 1440],
  ['whose waiting time is over', { escalateAt: -MINUTE_MS }, 60],
  ['for which the server returns the waiting time', { escalateAt: 10 * MINUTE_MS, waitLabel: '4 hours' }, 240],
])(
  'for a message %s, the dialog selects the known or estimated waiting time, or else one hour',
  (_name, given, minutes) => {
    // With the clock at 0, `escalateAt` equals the remaining time in milliseconds.
    vi.spyOn(Date, 'now').mockReturnValue(0);
    open(given && note(given));
    expect(dialog()).toMatchObject({ minutes, person: given && { id: 9, name: 'Ben' } });
  },
);

it('saves the backup person and the time before they are notified, and shows this time when the dialog is opened again', async () => {
  const at = Date.now() + 200 * MINUTE_MS;
  const save = vi.spyOn(extras, 'setMessageEscalation').mockResolvedValue(payload(at) as never);
  open(null);
  // Nobody is chosen yet, so saving stops before the request and leaves the dialog open with an
  // error. The list of calls checked further down contains only the second attempt.
  expect(await dispatch(saveBackupAsync())).toBe(false);
  expect(dialog()?.error).toBe('Choose who to tell.');
  dispatch(backupDialogChanged({ person: { id: 9, name: 'Ben', avatarUrl: '' }, minutes: 1440 }));
  expect(await dispatch(saveBackupAsync())).toBe(true);
  expect(save.mock.calls).toEqual([['t', 5, 77, { userId: 9, minutes: 1440 }]]);
  expect([dialog(), stored()?.escalateAt]).toEqual([null, at]);
  // The saved waiting time counts because its `escalateAt` equals that of the message. The dialog
  // therefore gets the chosen 1440 minutes, without an estimate from the 200 that remain.
  open(stored() ?? null);
  expect(dialog()?.minutes).toBe(1440);
});

it('removes the backup person only if the user agrees and the server accepts the request', async () => {
  const clear = vi.spyOn(extras, 'clearMessageEscalation');
  // Answers the reload that follows a failed removal. 5e12 differs from the initial null, so
  // finding it in the message proves that the reload was stored.
  const read = vi.spyOn(extras, 'getMessage').mockResolvedValue({ message: { id: 77, ...payload(5e12) } } as never);
  const remove = async (isAgreed: boolean) => {
    // The removal is not awaited yet, because it waits for the answer to its question. Awaiting it
    // before the next line would never end.
    const removed = dispatch(removeBackupAsync({ ...address, name: 'Ben' }));
    dispatch(answerComposerConfirm(isAgreed));
    return removed;
  };
  expect(await remove(false)).toBe(false);
  expect(clear).not.toHaveBeenCalled();
  clear.mockRejectedValueOnce({ error: { message: 'Too late.' } });
  expect(await remove(true)).toBe(false);
  expect(toasts.showToast).toHaveBeenCalledWith('Too late.', 'error', { autoClose: 6000 });
  // The removal returns without waiting for the reload it starts, so the result has to be polled.
  await vi.waitFor(() => expect(stored()?.escalateAt).toBe(5e12));
  clear.mockResolvedValueOnce({ escalation: null });
  expect(await remove(true)).toBe(true);
  // The empty list shows that the message was released after the failure and after the success. An
  // id left in it would make a later removal return false at once.
  expect([stored(), getState().composer.escalationBusy]).toEqual([null, []]);

  // Forgets the reload after the failed removal, so that the last check counts only calls caused
  // by the announcement.
  read.mockClear();
  // Message 78 was sent by user 9, so its change must not lead to a request.
  await dispatch(announce('escalationChanged', { roomId: 5, serverId: 78 }));
  expect(read).not.toHaveBeenCalled();
});

it('finds a backup person only among users outside the conversation, and loads the members of the conversation only once', async () => {
  const listMembers = vi.spyOn(people, 'listMembers');
  // Members come in two forms, with `user_id` or with a nested `user`. Both ids must be
  // recognized, as the expected `excludeIds` of 7 and 8 show.
  listMembers.mockResolvedValue([
    { id: 1, user_id: 7 },
    { id: 2, user: { id: 8 } },
  ] as never);
  // The mocked server returns 7 and 8 although it is asked to exclude them, so the result is right
  // only if the members are also filtered out here.
  const results = [7, 8, 9].map((id) => ({ id, name: `Person ${id}` }));
  const search = vi.spyOn(people, 'searchUsers').mockResolvedValue({ results } as never);
  const find = (query: string) => dispatch(searchBackupPeopleAsync({ roomId: 5, query }));
  // A query of only spaces gives an empty result without loading the members.
  expect(await find('  ')).toEqual({ people: [], error: null });
  expect(listMembers).not.toHaveBeenCalled();
  // Both searches start before the members have arrived, so the second must share the request that
  // is already running.
  const [{ people: found }] = await Promise.all([find('per'), find('pers')]);
  expect(found.map(({ id }) => id)).toEqual([9]);
  expect(listMembers).toHaveBeenCalledOnce();
  expect(search).toHaveBeenCalledWith('t', 'per', null, { chatUsers: true, excludeIds: [7, 8] });
});
