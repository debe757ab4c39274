// @vitest-environment jsdom
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as service from '../../server/chatService/composerExtras';
import {
  backupPersonChosen,
  backupWaitChosen,
  type ConfirmKind,
  confirmAnswered,
  voiceErrorCleared,
  voicePhaseChanged,
} from '../composerSlice';
import { sendBarActions } from '../send/sendBarActions';
import { ComposerConfirmModal } from './ComposerConfirmModal';
import { answerComposerConfirm, askComposerConfirm, rejectAllComposerConfirms } from './composerConfirm';
import { confirmBroadcastIfNeeded } from './confirmBroadcastIfNeeded';

const { dispatch, getState } = store;
const composer = () => getState().composer;

// The waiting answers live in a map outside the store, so they are settled separately from
// resetting the state.
beforeEach(() => {
  rejectAllComposerConfirms();
  dispatch({ type: 'navigation/resetStates' });
});

it('treats a confirmation dialog as refused when another one replaces it', async () => {
  // No question is open yet, so this answer is ignored and must not count for the question that
  // follows.
  dispatch(answerComposerConfirm(true));
  const first = dispatch(askComposerConfirm('broadcast', 12));
  const token = composer().confirm?.token ?? 0;
  const second = dispatch(askComposerConfirm('remove_backup', undefined, 'Ben'));
  expect(await first).toBe(false);
  // Simulates a late answer to the replaced question. Its token no longer matches, so the second
  // question has to stay open.
  dispatch(confirmAnswered(token));
  expect(composer().confirm).toEqual({ token: token + 1, kind: 'remove_backup', name: 'Ben' });
  dispatch(answerComposerConfirm(true));
  expect([await second, composer().confirm]).toEqual([true, null]);
  // Settling all questions must also resolve a promise that nobody has answered, or its caller
  // would wait forever.
  const third = dispatch(askComposerConfirm('broadcast'));
  rejectAllComposerConfirms();
  expect(await third).toBe(false);
});

describe('the user must confirm a message that notifies many people', () => {
  const audience = vi.fn();
  beforeEach(() => {
    vi.spyOn(service, 'getMentionAudience').mockImplementation(audience);
    dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7 }));
  });

  it('does not ask whether to notify many people if the user signs out while the server counts them', async () => {
    // Changes the session while the request is running. The count of 99 would otherwise open the
    // dialog, as it is above the default threshold of 10.
    audience.mockImplementation(async () => {
      dispatch(authSliceActions.setCredentials({ sessionId: 'u', currentUserId: 8 }));
      return { count: 99 };
    });
    expect(await dispatch(confirmBroadcastIfNeeded({ roomId: 5, body: 'Hello @here' }))).toBe(false);
    expect(composer().confirm).toBeNull();
  });

  // Each row holds the message, the server's response and whether the dialog opens. The count must
  // exceed the threshold: 10 doesn't ask, but 11 does. A threshold of 0 falls back to 10, while 20
  // lets 11 pass. A refused mention, an empty response and a failed request all skip the question.
  test.each([
    ['Hello @all', {}, false],
    ['Hello @HERE', { count: 10 }, false],
    ['Hello @HERE', { count: 11 }, true],
    ['Hello @[Night](group:3)', { count: 11, confirm_above: 0 }, true],
    ['Hello @channel', { count: 11, confirm_above: 20 }, false],
    ['Hello @channel', { count: 99, allowed: false }, false],
    ['Hello @channel', undefined, false],
    ['Hello @channel', new Error('no'), false],
  ])('before sending "%s" to the audience %j, asks for a confirmation: %s', async (body, response, isAsked) => {
    if (response instanceof Error) audience.mockRejectedValue(response);
    else audience.mockResolvedValue(response);
    const decided = dispatch(confirmBroadcastIfNeeded({ roomId: 5, body }));
    // The dialog opens only after the mocked response has resolved, so the rows that expect it
    // have to wait.
    await vi.waitFor(() => expect(composer().confirm !== null).toBe(isAsked));
    dispatch(answerComposerConfirm(false));
    // A question that was asked has just been refused, which gives false. Without a question, the
    // refusal has no effect and the message may be sent.
    expect(await decided).toBe(!isAsked);
  });
});

// The last column names the button that gets the initial focus, which is the refusing one for both
// destructive actions. No name is passed, so the last row also covers the fallback "your backup".
test.each<[ConfirmKind, string, string, string]>([
  ['broadcast', 'Notify 12 people?', 'This will notify 12 people. Send anyway?', 'yes'],
  ['cancel_scheduled', 'Cancel scheduled message', "Cancel this scheduled message? It won't be sent.", 'no'],
  ['remove_backup', 'Take off the backup', 'Take your backup off as the backup? Nobody', 'no'],
])('shows the text and the buttons of the confirmation dialog: %s', async (kind, title, body, focused) => {
  const draw = pageForTest();
  const answer = vi.fn();
  await draw(<ComposerConfirmModal confirm={{ token: 1, kind, count: 12 }} onAnswer={answer} />);
  const find = (name: string) => document.querySelector<HTMLElement>(`[data-testid="composer-confirm-${name}"]`);
  expect(document.getElementById('composer-confirm-title')?.textContent).toBe(title);
  expect(find('body')?.textContent).toContain(body);
  expect(find(focused)?.hasAttribute('data-autofocus')).toBe(true);
  // Both buttons can be clicked in turn because the `confirm` prop is fixed here, so the first
  // answer doesn't close the dialog.
  find('yes')?.click();
  find('no')?.click();
  expect(answer.mock.calls).toEqual([[true], [false]]);
});

it('resets the backup person when the message is no longer important', () => {
  const person = { id: 3, name: 'Ben', avatarUrl: '' };
  const { toggleIsImpMsg, toggleIsReadReceipt } = sendBarActions;
  // Chooses the time before the person to show that the second action keeps the 120 minutes
  // instead of returning to the default of 60.
  const choose = () => {
    dispatch(backupWaitChosen({ chatId: 'G5', minutes: 120 }));
    dispatch(backupPersonChosen({ chatId: 'G5', person }));
  };
  choose();
  dispatch(toggleIsImpMsg());
  expect([getState().sendBar.isImportantMsg, composer().backup]).toEqual([true, { G5: { person, minutes: 120 } }]);
  // Turning on the read receipt ends the importance of the message, so the backup choice must go
  // even though importance wasn't switched off directly.
  dispatch(toggleIsReadReceipt());
  expect(getState().sendBar).toMatchObject({ isImportantMsg: false, isReadReceipt: true });
  expect(composer().backup).toEqual({});
  // Fills in the choice again, because the step above has emptied it and the next check would
  // otherwise prove nothing.
  choose();
  dispatch(toggleIsImpMsg(false));
  expect([getState().sendBar.isReadReceipt, composer().backup]).toEqual([false, {}]);
});

it('if recording a voice note for a thread fails, shows the error in this thread', () => {
  dispatch(voicePhaseChanged({ phase: 'recording', chatId: 'G5', threadRootId: 4 }));
  // Going idle resets the chat but keeps thread 4, because there is an error to show.
  dispatch(voicePhaseChanged({ phase: 'idle', error: 'No microphone' }));
  expect(composer().voice).toMatchObject({ threadRootId: 4, chatId: null, error: 'No microphone' });
  dispatch(voiceErrorCleared());
  // Going idle without an error drops the thread ID as well.
  dispatch(voicePhaseChanged({ phase: 'idle' }));
  expect(composer().voice).toMatchObject({ threadRootId: null, error: null });
});
