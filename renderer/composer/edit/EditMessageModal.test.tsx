// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { endWriting, isFocusAllowed, redirectKey } from '../../foundation/inputGuard/writing';
import { lateBound } from '../../foundation/lateBound';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as toasts from '../../foundation/utils/showToast';
import { closeEditMessageModal, type EditedMessage, openEditMessageModal } from '../../modals/editMessageModal';
import { announce } from '../../realtime/featureHooks';
import { aChat } from '../../server/chatAdapters/testRecords';
import * as threads from '../../threads/threadMessageThunks';
import '../joinRealtime';
import { EditMessageModalContainer } from './EditMessageModalContainer';

/**
 * Looks the element up on each call, because every opening of the dialog creates a new one. The
 * cast hides that the result is null while the editor is closed, which some tests check.
 */
const input = () => document.getElementById('editMessageDiv') as HTMLElement;
const button = (name: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name) as HTMLButtonElement;

/**
 * Replaces the whole text instead of adding to it. Assigning `textContent` fires no input event,
 * so one is dispatched by hand to make the editor notice the change.
 */
const write = (text: string) =>
  act(async () => {
    input().textContent = text;
    input().dispatchEvent(new InputEvent('input', { bubbles: true }));
  });

/**
 * The server ID 5 and the room 4 come back in the expected calls and in the deletion event below,
 * so these values must change together.
 */
const place = { id: 'm', serverId: 5, userId: 7, createdAt: 1, chatId: 'G4', teamId: 4 };
/**
 * The message is stored as escaped HTML, so the editor shows it as: a & b's.
 */
const edited: EditedMessage = { ...place, message: 'a &amp; b&#39;s', mentionTags: {} };

async function open(changes: Partial<EditedMessage> = {}) {
  store.dispatch(openEditMessageModal({ ...edited, ...changes }));
  await pageForTest()(<EditMessageModalContainer />);
}

// All tests share one store, so each starts by ending the previous session and signing in as user
// 7 again.
beforeEach(() => {
  endSession();
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 's', domain: 'acme.example', currentUserId: 7 }));
});

it('accepts an edited message of up to 4000 characters', async () => {
  await open();
  expect(input().textContent).toBe("a & b's");
  expect(button('Update').disabled).toBe(true);
  await write('x'.repeat(4001));
  expect(button('Update').disabled).toBe(true);
  // The limit itself is allowed: 4000 characters enable the button, 4001 don't.
  await write('x'.repeat(4000));
  expect(button('Update').disabled).toBe(false);
  await write(' ');
  expect(button('Update').disabled).toBe(true);
  // Typing the original text again keeps the button enabled, because the editor never resets
  // `isChanged` once the text has differed.
  await write("a & b's");
  expect(button('Update').disabled).toBe(false);
  await act(async () => button('Cancel').click());
  expect(input()).toBeNull();
});

it('puts the keyboard focus into the text and leaves it there, so that a space doesn’t press the close button', async () => {
  const focused: unknown[] = [];
  const record = ({ target }: Event) => focused.push(target);
  document.addEventListener('focusin', record);
  onTestFinished(() => document.removeEventListener('focusin', record));
  await open();
  // Waits in real time, so that a focus change that comes shortly after the opening is recorded
  // too.
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  // The set ignores repeated focusing of the input, but fails if another element had the focus
  // even briefly.
  expect(new Set(focused)).toEqual(new Set([input()]));
});

it('treats an edited message as a thread reply if the chat has not loaded it, unless it has no server ID yet', async () => {
  const updateMessageAsync = vi.fn(() => () => {});
  const { getChatsActions } = lateBound;
  lateBound.getChatsActions = () => ({ updateMessageAsync }) as never;
  const inThread = vi.spyOn(threads, 'editThreadMessageAsync').mockReturnValue((async () => true) as never);
  // With the server ID 5, the edit goes to the thread function. With null, it goes to the chat's
  // action, which finds the message by its local ID.
  for (const serverId of [5, null]) {
    await open({ serverId });
    await write(' better ');
    await act(async () => button('Update').click());
    expect(store.getState().modals.editMessageModal.isOpenEditMessageModal).toBe(false);
  }
  expect(inThread.mock.calls).toEqual([[{ roomId: 4, serverId: 5, body: 'better' }]]);
  expect(updateMessageAsync.mock.calls).toEqual([[{ messageId: 'm', teamId: 4, newMessage: 'better' }]]);
  lateBound.getChatsActions = getChatsActions;
});

it('when the user opens the editor again, restores the latest edit that the server has refused', async () => {
  // Resolving to false stands for a refusal by the server. The text must then be kept for the next
  // opening.
  const edit = vi.spyOn(threads, 'editThreadMessageAsync').mockReturnValue((async () => false) as never);
  await open();
  await write('better');
  await act(async () => button('Update').click());
  await open();
  // The button is enabled without any typing, because the editor first sets the original text as
  // its baseline and then the kept edit, which differs from it.
  expect([input().textContent, button('Update').disabled]).toEqual(['better', false]);
  await act(async () => button('Update').click());
  expect(edit).toHaveBeenCalledTimes(2);
  // Until the server has responded, the chat shows the edited text, so the user can edit it again.
  await open({ message: 'better' });
  await write('best');
  await act(async () => button('Update').click());
  // Opens with the original message again, as after a second refusal. The later edit must have
  // replaced the earlier one.
  await open();
  expect(input().textContent).toBe('best');
  await act(async () => button('Cancel').click());
  await open();
  expect(input().textContent).toBe("a & b's");
});

it('restores an unfinished edit, but only for its writer and only if the message has not changed', async () => {
  const reopen = async (currentUserId: number, changes: Partial<EditedMessage> = {}) => {
    // Closing through the action keeps the unfinished edit, whereas the Cancel button discards it.
    await act(async () => void store.dispatch(closeEditMessageModal()));
    store.dispatch(authSliceActions.setCredentials({ sessionId: 's', domain: 'acme.example', currentUserId }));
    await act(async () => void store.dispatch(openEditMessageModal({ ...edited, ...changes })));
    return input().textContent;
  };
  await open();
  await reopen(7);
  await write('half a tho');
  // A changed message or another user only hides the kept edit. It is still there when user 7
  // opens the original message again.
  expect(await reopen(7, { message: 'newer' })).toBe('newer');
  expect(await reopen(8)).toBe("a & b's");
  expect(await reopen(7)).toBe('half a tho');
  await act(async () => button('Cancel').click());
  expect(await reopen(7)).toBe("a & b's");
});

// The last two columns are the composer's draft before the deletion and the one expected after it.
// An existing draft stays, below the rescued text.
it.each([
  ['the user, discards the edit', true, '', ''],
  ['somebody else, lets the user continue in the composer', false, '', 'half a tho'],
  ['somebody else, does not let the user send an earlier draft by mistake', false, 'later', 'half a tho<br>later'],
])('closes the editor when the edited message is deleted by %s', async (_name, isOwn, draft, left) => {
  store.dispatch(addChats({ G4: aChat({ id: 'G4', teamId: 4, messageBody: draft }) }));
  await open();
  await write('half a tho');
  input().focus();
  redirectKey(new KeyboardEvent('keydown', { key: 'o' }));
  const gone = { roomId: 4, serverId: 5, removed: null, parentThread: null, isOwn };
  await act(async () => store.dispatch(announce('messageRemoved', gone)));
  expect([input(), store.getState().chats.byId.get('G4')?.messageBody]).toEqual([null, left]);
  // The focus may move on only in the second case, where the composer holds nothing but the
  // rescued text.
  expect(isFocusAllowed(document.body)).toBe(left === 'half a tho');
  endWriting();
});

it('keeps the editor open with its text if the company disables editing while the user is writing', async () => {
  const showToast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  await open();
  await write('better');
  const setEditing = (isOn: boolean) => {
    // Copies the other settings, because `conf` is replaced as a whole.
    const conf = { ...store.getState().auth.conf, AllowEditChatMessages: isOn };
    store.dispatch(authSliceActions.setCredentials({ conf }));
  };
  await act(async () => setEditing(false));
  await act(async () => button('Update').click());
  expect([input().textContent, showToast.mock.calls[0]?.[1]]).toEqual(['better', 'error']);
  // Editing is switched on again and the edit cancelled, because the setup before each test sets
  // no `conf` and the store is shared.
  await act(async () => setEditing(true));
  await act(async () => button('Cancel').click());
});
