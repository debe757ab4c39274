// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { startDriveSendToChat } from '../../drive/chat/sendToChats';
import { driveServer } from '../../drive/testing/driveServer';
import { aDriveItem } from '../../drive/testing/testRecords';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { chatService } from '../../server/chatService/chatService';
import { messageActionsActions } from '../changes/messageActionsSlice';
import { ForwardModalContainer } from './ForwardModalContainer';
import { openForwardDialog } from './forwardMessage';
import type { ForwardTarget } from './forwardState';

/**
 * Seven rooms with the ids 1 to 7, two more than can be selected. Ann and Annex share a beginning,
 * so that one search can find several rooms.
 */
const rooms = ['Ann', 'Annex', 'Bob', 'Cleo', 'Dora', 'Emil', 'Finn'].map((name, at) => ({
  id: at + 1,
  name,
  room_type: 'group',
  capabilities: { can_post: true },
}));
/**
 * Stands in for the server's search: it returns the rooms whose names begin with `q`, with upper
 * and lower case kept apart. Without `q`, it returns all seven.
 */
const found = ({ q = '' } = {}) => ({ rooms: rooms.filter(({ name }) => name.startsWith(q)) });
const forward = () => store.getState().messageActions.forward;
/**
 * Describes the list as the user sees it, with a plus sign before selected conversations, as in
 * `['+Bob', 'Ann']`. `querySelector` looks only at descendants, so the name comes from an element
 * inside the row and not from the title of the row itself.
 */
const options = () =>
  [...document.querySelectorAll('[role="option"]')].map(
    (row) =>
      `${row.getAttribute('aria-selected') === 'true' ? '+' : ''}${row.querySelector('[title]')?.getAttribute('title')}`,
  );

function type(text: string) {
  const field = document.querySelector<HTMLInputElement>('[role="combobox"]') as HTMLInputElement;
  // React remembers the value that was assigned to the field and ignores an input event without a
  // change. The setter of the prototype goes around this memory, so the event reaches `onChange`.
  // The text replaces the earlier one; it isn't appended.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, text);
  return act(async () => field.dispatchEvent(new Event('input', { bubbles: true })));
}
/**
 * The event goes to the search field and bubbles, so the shortcut handler of the dialog gets it
 * too. Modifiers such as `ctrlKey` are passed on to the event.
 */
const press = (key: string, modifiers = {}) =>
  act(async () =>
    document
      .querySelector('[role="combobox"]')
      ?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...modifiers })),
  );
/**
 * 300 ms is longer than the pause of 250 ms after which the container searches, so the search has
 * started and its mocked response has been handled.
 */
const wait = () => act(async () => vi.advanceTimersByTimeAsync(300));

// The tests share one store, so it is reset before the dialog is opened again. With
// `shouldAdvanceTime`, the fake clock also moves along with real time. The session id `t`, room 9
// and message 90 return in the expected calls of `forwardMessage`.
beforeEach(async () => {
  vi.restoreAllMocks();
  vi.useFakeTimers({ shouldAdvanceTime: true });
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  vi.spyOn(chatService, 'listRooms').mockImplementation(async (_token, options) => found(options) as never);
  store.dispatch(openForwardDialog({ roomId: 9, serverId: 90, preview: 'Hello', authorName: 'Zoe' }));
  await pageForTest()(<ForwardModalContainer />);
  await wait();
});

it('shows "Sent an attachment" only for a message without text', async () => {
  const quoteOf = async (preview: string) => {
    await act(async () => store.dispatch(openForwardDialog({ roomId: 9, serverId: 91, preview, authorName: 'Zoe' })));
    return document.querySelector('blockquote')?.textContent;
  };
  // `***` consists of Markdown characters only, but it is still a text, so it is quoted as it is.
  // "Zoe" stands directly before the text because `textContent` joins the elements without a
  // space.
  expect([await quoteOf(''), await quoteOf('***')]).toEqual(['ZoeSent an attachment', 'Zoe***']);
});

it('selects a conversation with Enter, even if the user types faster than the server responds', async () => {
  await type('Bob');
  // The search for "Bob" hasn't begun yet, so there is nothing to select. The key press is
  // remembered and takes effect once the result arrives.
  await press('Enter');
  expect(forward()?.selected).toEqual([]);
  await wait();
  expect(options()).toEqual(['+Bob']);
  await press('Enter');
  await type('Bob');
  await wait();
  await press('Enter');
  expect(options()).toEqual(['+Bob']);
  await type('Ann');
  await wait();
  // Bob doesn't match "Ann" but stays on top because he is selected. The next ArrowDown and Enter
  // select Annex, which shows that the active row was Ann and not Bob.
  expect(options()).toEqual(['+Bob', 'Ann', 'Annex']);
  await press('ArrowDown');
  await press('Enter');
  expect(options()).toEqual(['+Bob', 'Ann', '+Annex']);
  await type('Cleo');
  await wait();
  // Cleo is the last of three rows. ArrowDown must not lead away from her, or Enter would take
  // another row.
  await press('ArrowDown');
  await press('Enter');
  expect(options()).toEqual(['+Bob', '+Annex', '+Cleo']);
});

it('after a click on a conversation, the next name that the user types replaces the search text', async () => {
  await type('Bob');
  await wait();
  const field = document.querySelector<HTMLInputElement>('[role="combobox"]');
  field?.focus();
  await act(async () => document.querySelector<HTMLElement>('[role="option"]')?.click());
  // The selection from 0 to 3 covers the whole of "Bob", so the next character that is typed
  // replaces it.
  expect([options(), field?.selectionStart, field?.selectionEnd]).toEqual([['+Bob'], 0, 3]);
});

it('Enter after a click on a conversation leaves it selected', async () => {
  await type('Ann');
  await wait();
  const option = document.querySelector<HTMLElement>('[role="option"]:last-child');
  // A row ignores mouse events without movement, so `movementX` must not be 0. The move makes
  // Annex the active row, and Enter after the click then applies to the row that the click has
  // just selected.
  const move = new MouseEvent('mousemove', { bubbles: true, movementX: 1 });
  await act(async () => option?.dispatchEvent(move));
  await act(async () => option?.click());
  await press('Enter');
  expect(options()).toEqual(['Ann', '+Annex']);
});

it('a double click on a conversation selects it', async () => {
  await type('Bob');
  await wait();
  // `detail` is the number of clicks in a row, as a browser reports it: 1 for a single click, 2
  // for the second click of a double click.
  const click = (detail: number) =>
    act(async () =>
      document.querySelector('[role="option"]')?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail })),
    );
  await click(1);
  await click(2);
  expect(options()).toEqual(['+Bob']);
  // The second click of the double click didn't undo the first. A new single click does remove the
  // selection, so clicking still works in both directions.
  await click(1);
  expect(options()).toEqual(['Bob']);
});

it('lists conversations whose names begin with the search text before all others', async () => {
  // Both names contain "sto", and the server names "customer-voice" first. Enter takes the first
  // row, so it selects "stores" only if the list puts names with this beginning on top.
  const names = ['customer-voice', 'stores'];
  const named = names.map((name, at) => ({ ...rooms[at], name }));
  vi.spyOn(chatService, 'listRooms').mockResolvedValue({ rooms: named } as never);
  await type('sto');
  await press('Enter');
  await wait();
  expect(forward()?.selected.map(({ name }) => name)).toEqual(['stores']);
});

it('focuses the search field when the user takes the next screenshot while one is being sent', async () => {
  // In a browser, the field loses the focus because it is disabled during the sending.
  (document.activeElement as HTMLElement).blur();
  await act(async () => store.dispatch(messageActionsActions.forwardSendStarted()));
  // The new source changes the key that the container gives to the dialog. React therefore mounts
  // a new dialog, which focuses its search field, instead of updating the one whose field is
  // disabled.
  const next = { kind: 'capture', media: 'image', savedPath: '/b.png', title: 'b.png' } as const;
  await act(async () => store.dispatch(messageActionsActions.forwardOpened(next)));
  expect(document.activeElement?.getAttribute('role')).toBe('combobox');
});

it('asks before closing the dialog if the user has written a comment', async () => {
  await act(async () => store.dispatch(messageActionsActions.forwardNoteChanged('Look at this')));
  await act(async () => document.querySelector<HTMLElement>('[aria-label="Close"]')?.click());
  // The unchanged note shows that the dialog hasn't been closed: the click on Close only led to
  // the question.
  expect([forward()?.note, document.body.textContent?.includes('Discard changes?')]).toEqual(['Look at this', true]);
});

it('lets the user select at most five conversations', async () => {
  // The first five rounds select Ann to Dora, one row further down each time. The sixth reaches
  // Emil, but the limit is five.
  for (let place = 0; place < 6; place++) {
    await press('Enter');
    await press('ArrowDown');
  }
  expect(forward()?.selected).toHaveLength(5);
  // Of the seven rows, the two that aren't selected, Emil and Finn, are disabled. The selected
  // ones stay enabled so that the user can remove them.
  expect(document.querySelectorAll('[aria-disabled="true"]')).toHaveLength(2);
  expect(document.body.textContent).toContain('Up to 5 conversations · 5 selected');
});

it('forwards a message with Ctrl+Enter, and shows the reason when this fails', async () => {
  const refused = [{ room_id: 1, reason: 'Only admins write here.' }];
  const send = vi.spyOn(chatService, 'forwardMessage').mockResolvedValue({ forwarded: [], refused } as never);
  // Nothing is selected yet, so the shortcut must not send. Enter then selects Ann, the first row,
  // whose id is 1.
  await press('Enter', { ctrlKey: true });
  expect(send).not.toHaveBeenCalled();
  await press('Enter');
  await press('Enter', { ctrlKey: true });
  expect(send).toHaveBeenCalledWith('t', 9, 90, { roomIds: [1], note: '' });
  const alert = document.querySelector('[role="alert"]')?.textContent;
  // The server gives only the room id in its refusal. The alert shows the name that belongs to it,
  // so the user knows which conversation is meant.
  expect(alert).toBe('Nothing was forwarded. Ann: Only admins write here.');
});

it('if the user presses Enter and then Ctrl+Enter during a search, selects the conversation that is found and then sends', async () => {
  // The promise never settles, so the test sees just the request, and no response changes the
  // dialog.
  const send = vi.spyOn(chatService, 'forwardMessage').mockReturnValue(new Promise(() => {}) as never);
  await press('Enter');
  await type('Bob');
  await press('Enter');
  await press('Enter', { ctrlKey: true });
  // Ann is already selected, so sending would be possible at once. It has to wait for the search,
  // or Bob would be missing: the call below contains room 1 for Ann and room 3 for Bob.
  expect(send).not.toHaveBeenCalled();
  await wait();
  expect(send).toHaveBeenCalledWith('t', 9, 90, { roomIds: [1, 3], note: '' });
});

it('after a failed search, Enter selects no conversation and Ctrl+Enter sends nothing', async () => {
  const send = vi.spyOn(chatService, 'forwardMessage');
  vi.spyOn(chatService, 'listRooms').mockRejectedValue(new Error('offline'));
  await type('Bob');
  await press('Enter');
  await press('Enter', { ctrlKey: true });
  await wait();
  // Both keys were pressed while the search was still pending. Its failure must drop them, so that
  // they don't take effect on some later result.
  expect([forward()?.selected, send.mock.calls]).toEqual([[], []]);
});

it('after an outage, repeats the search that has failed', async () => {
  const search = vi.spyOn(chatService, 'listRooms').mockRejectedValue(new Error('offline'));
  const setOnline = (isOnline: boolean) =>
    act(async () => void store.dispatch(navigationSliceActions.setOnlineStatus(isOnline)));
  await setOnline(false);
  await type('Bob');
  await wait();
  // From here on the search succeeds. The user types nothing more, so Bob can appear only because
  // the return of the connection repeats the search with the stored text.
  search.mockImplementation(async (_token, options) => found(options) as never);
  await setOnline(true);
  await wait();
  expect([options(), forward()?.error]).toEqual([['Bob'], null]);
});

it('shows how many people can’t open a Drive file, and offers to give them access if the user may do so', async () => {
  const path = 'post /drives/1/items/5/chat_reach';
  // There is no handler for the access check yet, so the first check fails, and the dialog shows
  // the error with the retry button.
  const server = driveServer({});
  await act(async () => void store.dispatch(startDriveSendToChat(aDriveItem('5', { name: 'Plan.pdf' }))));
  await wait();
  const alert = () => document.querySelector<HTMLElement>('[role="alert"]');
  const grant = () => document.querySelector<HTMLInputElement>('input[type="checkbox"]');
  expect(document.querySelector('blockquote')?.textContent).toBe('DrivePlan.pdf');
  await press('Enter');
  expect(alert()?.textContent).toBe('Not here Retry');
  const room = { missing_count: 2, can_grant: false, manager_name: 'Zoe' };
  // The handler is looked up at the time of the request, so adding it now lets the retry succeed.
  // The user may not give access in this answer, so the name of the manager appears and the
  // checkbox doesn't.
  server.handlers[path] = () => ({ rooms: [{ room_id: 1, ...room }] });
  await act(async () => alert()?.querySelector('button')?.click());
  const words = 'Ann: People without access: 2Ask Zoe to give this chat access.';
  expect(document.body.textContent).toContain(words);
  expect(grant()).toBeNull();
  // Now both rooms can be opened by the user. Selecting Annex as well changes the request, so
  // access is checked again without a click on the retry button, and the checkbox appears.
  server.handlers[path] = () => ({ rooms: [1, 2].map((room_id) => ({ room_id, ...room, can_grant: true })) });
  await press('ArrowDown');
  await press('Enter');
  await act(async () => grant()?.click());
  expect(forward()?.openToChats).toBe(true);
});

// Room 4 is Cleo's place in the mocked list, while 99 isn't in it. In the second case, the chat is
// known only from the selection.
it.each([
  ['one of the latest', 4],
  ['an old one', 99],
])(
  'lists the chat from which the user sends a Drive file first, and Enter selects no other chat, if the chat is %s',
  async (_age, roomId) => {
    driveServer({});
    const cleo = { ...rooms[3], roomId, kind: 'group', isPublic: false, photo: '', look: null, blockedReason: null };
    await act(async () => {
      void store.dispatch(startDriveSendToChat(aDriveItem('5')));
      // The chat is selected before the first search has responded, as when the user starts from
      // within a chat.
      store.dispatch(messageActionsActions.forwardTargetToggled(cleo as ForwardTarget));
    });
    await wait();
    await press('Enter');
    // Enter was pressed without a search text. Cleo must stay selected, and Ann, the next row,
    // must have no plus sign.
    expect(options().slice(0, 2)).toEqual(['+Cleo', 'Ann']);
  },
);
