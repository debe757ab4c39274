// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { confirmedActionByKind } from '../app/modals/confirmedActionByKind';
import { authSliceActions } from '../auth/authSlice';
import { addChats, updateChat } from '../chats/lifecycle/chatUpdates';
import { closeConfirmDialog } from '../foundation/dialogs/confirmDialogSlice';
import { Dialog } from '../foundation/dialogs/Dialog';
import { guardInput } from '../foundation/inputGuard/guardInput';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import { navigationSliceActions } from '../navigation/navigationSlice';
import type { AttachmentItem, Chat, Message } from '../server/chatAdapters/records';
import { aChat, aMessage } from '../server/chatAdapters/testRecords';
import { chatService } from '../server/chatService/chatService';
import { ComposerSlot } from './ComposerSlot';
import { backupPersonChosen } from './composerSlice';
import { toggleIsImpMsg } from './send/draftActions';
import type { SendArguments } from './send/SendArguments';
import { chatMediaUploadStarted } from './uploads/chatMediaUploadSlice';
import { initFileUpload, updateFileUploadData } from './uploads/fileUploadSlice';

/**
 * Vitest moves the vi.mock calls above the imports, so the spies that their factories use have to
 * be created in vi.hoisted. A plain constant would not exist yet when an import runs a factory.
 */
const calls = vi.hoisted(() => ({
  send: vi.fn(),
  offerFormat: vi.fn(),
  confirm: vi.fn(),
  readDraft: vi.fn(),
  saveDraft: vi.fn(),
  toast: vi.fn(),
}));
// Both exports share one spy, so a test sees the message whichever of the two functions the
// composer dispatches.
vi.mock('./send/sendMessageAsync', () => {
  // The spy is called when the store runs the returned thunk. Creating the thunk without
  // dispatching it records nothing.
  const sendMessageAsync = (message: object) => async () => calls.send(message);
  return { sendMessageAsync, sendMessageAsyncTarnis: sendMessageAsync };
});
// This thunk hands back the spy's result as it is, while the async mocks around it wrap theirs in
// a promise. A test can therefore choose between null at once and a promise that settles later.
vi.mock('./formatOffer/offerFormatBeforeSend', () => ({
  offerFormatBeforeSend: (message: object) => () => calls.offerFormat(message),
}));
vi.mock('./confirm/confirmBroadcastIfNeeded', () => ({
  confirmBroadcastIfNeeded: (message: object) => async () => calls.confirm(message),
}));
// Saves are recorded without a delay, so a test can compare them right after the step that caused
// them.
vi.mock('./drafts/serverDrafts', () => ({
  readServerDraftAsync: (roomId: number) => async () => calls.readDraft(roomId),
  scheduleDraftSave: (change: object) => () => calls.saveDraft(change),
  markDraftUnsaved: () => () => {},
}));
vi.mock('../foundation/utils/showToast', () => ({ showToast: calls.toast, dismissToasts() {} }));
// The real emoji picker needs a browser. It loads so late that its error would fail the whole run instead of a test.
vi.mock('emoji-mart', () => ({ Picker: class {} }));

/**
 * Looked up again on each call, because a test can draw the page anew and an element kept from
 * before might no longer be in it.
 */
const input = () => document.getElementById('editableDiv') as HTMLElement;
const chat = (id = 'G5') => store.getState().chats.byId.get(id) as Chat;
/**
 * Lists the messages in the order in which they were handed to the send function. A message whose
 * sending was refused is listed too, so the count shows attempts and not successes.
 */
const sent = () => calls.send.mock.calls.map(([message]) => message as SendArguments);
const file = { type: 'filePathOther', id: '1', fileObj: new File(['a'], 'a.txt') } as AttachmentItem;

/**
 * Replaces the whole content of the input and puts the caret at its end. The argument is markup,
 * so an ampersand has to be written in its escaped form.
 */
async function write(html: string): Promise<void> {
  await act(async () => {
    input().innerHTML = html;
    getSelection()?.selectAllChildren(input());
    getSelection()?.collapseToEnd();
    // Assigning innerHTML fires no event. Without this one, the composer would not notice the new
    // text.
    input().dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText' }));
  });
}
/**
 * Only the keydown event is sent, and jsdom types no character for it. Text therefore has to come
 * from write(), and this helper serves for keys such as Enter. The event is cancelable so that a
 * handler can prevent the default action.
 */
const press = (key: string) =>
  act(async () => void input().dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })));
const open = (id: string) => act(async () => void store.dispatch(navigationSliceActions.selectChat(id)));
/**
 * Changes G5 even while another chat is open.
 */
const change = (fields: Partial<Chat>) => act(async () => void store.dispatch(updateChat({ id: 'G5', ...fields })));

/** Makes a mocked function return a pending promise. Call the returned function to resolve the promise. */
function resolveLater(call: typeof calls.send): (result: unknown) => Promise<void> {
  // The promise constructor runs its callback at once, so this variable is set before the returned
  // function can be called.
  let settle: (value: unknown) => void;
  const pending = new Promise((resolve) => {
    settle = resolve;
  });
  // The same promise is returned for later calls as well, until a test gives the mock another
  // result.
  call.mockReturnValue(pending);
  // Resolving inside act lets React finish the updates that follow from the result before the test
  // goes on.
  return (value) => act(async () => settle(value));
}

let draw: ReturnType<typeof pageForTest>;
// The store is shared by the tests in this file, so the state of the previous test is cleared
// first. The chats are added and G5 is selected before the page is drawn, so that the composer
// mounts with an open chat.
beforeEach(async () => {
  // Returns the name unchanged, which is enough for names without characters that are special in a
  // selector.
  vi.stubGlobal('CSS', { escape: (name: string) => name });
  localStorage.clear();
  endSession();
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // Forgets the recorded calls, including those that the reset above may have caused. It does not
  // take back the results that a test has set, so the defaults are set again below: nothing to
  // format, permission to send, no draft on the server and a successful send.
  vi.clearAllMocks();
  calls.send.mockResolvedValue(true);
  calls.offerFormat.mockReturnValue(null);
  calls.confirm.mockResolvedValue(true);
  calls.readDraft.mockResolvedValue(null);
  // The chat id and the team id differ in form, G5 and 5, so a mix-up of the two would show in the
  // expectations.
  store.dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5 }), G6: aChat({ id: 'G6', teamId: 6 }) }));
  store.dispatch(navigationSliceActions.selectChat('G5'));
  draw = pageForTest();
  await draw(<ComposerSlot />);
});

test('sends the text on Enter, and clears the input', async () => {
  await change({ replyMessageBody: aMessage({ serverId: 8 }) as Message });
  await write('one<br>two &amp; three');
  await press('Enter');
  // The break element becomes a newline and the escaped ampersand a plain one. The server id 8 of
  // the quoted message arrives as parentMessageId.
  expect(sent()).toMatchObject([{ chatId: 'G5', teamId: 5, message: 'one\ntwo & three', parentMessageId: 8 }]);
  expect(input().innerHTML).toBe('');
  expect(chat()).toMatchObject({ messageBody: '', replyMessageBody: null });
  // The input is empty now, so this Enter must not send anything. The same goes for the next one,
  // where the input holds only a line break and a non-breaking space. The count of sent messages
  // therefore stays at 1.
  await press('Enter');
  await write('<br>&nbsp;');
  await press('Enter');
  expect(sent()).toHaveLength(1);
});

test('sends an image that was pasted just before Enter', async () => {
  await write('look');
  const clipboardData = { files: [new File(['a'], 'image.png', { type: 'image/png' })], types: [], getData: () => '' };
  // A plain event gets its clipboard data attached by hand, with only the members that the test
  // provides.
  const paste = Object.assign(new Event('paste', { bubbles: true, cancelable: true }), { clipboardData });
  await act(async () => void input().dispatchEvent(paste));
  // Nothing waits between the paste and this key, so the image has to be part of the message
  // already.
  await press('Enter');
  expect(sent()).toMatchObject([{ message: 'look', attachments: [{ type: 'image/png' }] }]);
});

// Each row gives the plain text on the clipboard, its HTML, and the markup expected in the input.
// In the first row, the line break at the end is dropped and the table is not pasted as a table.
// In the second, the vertical tab and the character U+2028 each become a line break.
test.each([
  ['a cell of a spreadsheet without the line break at its end', 'Ulm\r\n', '<table><td>Ulm</td></table>', 'Ulm'],
  ['the title of a slide with its line breaks', 'Ulm\v2027\u2028Plans', '', 'Ulm<br>2027<br>Plans'],
])('pastes %s', async (_case, text, html, pasted) => {
  // Empties the input and puts the caret into it, so that the paste has a place to go.
  await write('');
  const data: Record<string, string> = { 'text/plain': text, 'text/html': html };
  const clipboardData = { files: [], types: [], getData: (type: string) => data[type] ?? '' };
  const paste = Object.assign(new Event('paste', { bubbles: true, cancelable: true }), { clipboardData });
  await act(async () => void input().dispatchEvent(paste));
  expect(input().innerHTML).toBe(pasted);
});

test('accepts text while files are uploading, but does not send it yet', async () => {
  const items = [{ localId: '1', fileName: 'a.txt', fileSize: 1, mimeType: '', mediaType: 'file' }] as never;
  // The upload belongs to the open chat because its placeKey is the id of that chat.
  await act(async () => void store.dispatch(chatMediaUploadStarted({ chatId: 'u', placeKey: 'G5', roomId: 5, items })));
  await write('meanwhile');
  // The input already shows the text while the chat record is still empty: typed text doesn't
  // reach the record at once.
  expect([input().getAttribute('contenteditable'), chat().messageBody]).toEqual(['true', '']);
  await press('Enter');
  // Enter must not lose the text either. It stays in the input until the files are uploaded and
  // the user can send it.
  expect([sent(), input().textContent]).toEqual([[], 'meanwhile']);
});

test("shows the progress of a chat's uploads, and lets the user cancel them", async () => {
  const abort = vi.fn();
  // This progress comes from the file upload slice and not from the chat media slice, so the
  // Cancel button takes the branch of cancelUpload that calls cancelUploads.
  const queue = { isUploading: true, xhrs: [{ abort }], currUploadedCnt: 2, totalUploadCnt: 3 };
  await act(async () => {
    store.dispatch(initFileUpload({ id: 'G5' }));
    store.dispatch(updateFileUploadData({ id: 'G5', data: queue }));
  });
  const bar = () => document.querySelector('[data-testid="sendbar-upload"]');
  expect(bar()?.textContent).toContain('2/3');
  await act(async () => bar()?.querySelector('button')?.click());
  // Cancelling has to do both: remove the bar and abort the one running request.
  expect([bar(), abort.mock.calls.length]).toEqual([null, 1]);
});

test('puts the text and files back into the composer if the message is refused before it appears in the chat', async () => {
  const reply = aMessage({ serverId: 8 }) as Message;
  await change({ multimediaMessageBody: [file], replyMessageBody: reply });
  // A result of false means that the message was refused, as opposed to a promise that rejects.
  calls.send.mockResolvedValue(false);
  await write('with a file');
  await press('Enter');
  // The message carries the File objects themselves, while the composer keeps records that wrap
  // them.
  expect(sent()).toMatchObject([{ message: 'with a file', attachments: [file.fileObj] }]);
  expect(input().textContent).toBe('with a file');
  // For the returned files, only the File object is compared, so the record around it may be a new
  // one.
  expect(chat()).toMatchObject({ multimediaMessageBody: [{ fileObj: file.fileObj }], replyMessageBody: reply });
});

test('puts an unsent message back into its own chat, even if the user has opened another one', async () => {
  // Keeps the first message in flight, so that the chat can change before its result is known.
  const resolveSend = resolveLater(calls.send);
  await write('for the first');
  await press('Enter');
  await open('G6');
  await write('for the second');
  // The refusal arrives while G6 is open. The text has to go back to G5 without touching what is
  // being written in G6.
  await resolveSend(false);
  expect(input().textContent).toBe('for the second');
  await open('G5');
  expect(input().textContent).toBe('for the first');
});

test('does not take keyboard focus from another field when an unsent message returns to the composer', async () => {
  const resolveSend = resolveLater(calls.send);
  await change({ multimediaMessageBody: [file], replyMessageBody: aMessage({ serverId: 8 }) as Message });
  // No text was written, so this also shows that a file alone is enough to send a message.
  await press('Enter');
  const other = document.body.appendChild(document.createElement('textarea'));
  other.focus();
  await resolveSend(false);
  // The returning reply makes the composer move focus after a delay of 100 ms. Waiting 150 ms
  // makes sure that this moment has passed before the focus is checked.
  await act(async () => new Promise((resolve) => setTimeout(resolve, 150)));
  expect([chat().multimediaMessageBody.length, document.activeElement]).toEqual([1, other]);
  // The field was added to the body directly, outside the drawn page, so it has to be removed by
  // hand.
  other.remove();
});

test('does not take keyboard focus from an open dialog when the composer loads', async () => {
  // The first flag decides whether the composer has loaded. Until then, a plain textarea takes its
  // place. The second flag opens the dialog, whose transition takes no time so that the focus can
  // be checked at once.
  const page = (isLoaded: boolean, isAsked: boolean) => (
    <>
      {isLoaded ? <ComposerSlot /> : <textarea id="first" data-draft="G5" />}
      <Dialog opened={isAsked} onClose={() => {}} transitionProps={{ duration: 0 }}>
        <input id="name" data-autofocus />
      </Dialog>
    </>
  );
  await draw(page(false, false));
  document.getElementById('first')?.focus();
  // The dialog opens while the textarea has focus, and only the next draw replaces the textarea
  // with the composer. That is the order in which a newly mounted composer could take focus from
  // the dialog.
  await draw(page(false, true));
  await draw(page(true, true));
  expect(document.activeElement?.id).toBe('name');
  // The textarea that had focus before the dialog opened is gone by now, so focus has to end in
  // the composer that replaced it.
  await draw(page(true, false));
  expect(document.activeElement?.id).toBe('editableDiv');
});

test('keeps a separate text for each chat when the user switches between them', async () => {
  await write('first');
  await open('G6');
  expect(input().innerHTML).toBe('');
  await write('second');
  await open('G5');
  expect([input().textContent, chat('G6').messageBody]).toEqual(['first', 'second']);
  const saved = calls.saveDraft.mock.calls.map(([{ chatId, roomId, html }]) => [chatId, roomId, html]);
  // Exactly two saves are expected. Showing "first" again on the return to G5 must not count as
  // typing, or a third entry would appear here.
  expect(saved).toEqual([
    ['G5', 5, 'first'],
    ['G6', 6, 'second'],
  ]);
});

test('shows a draft from another device when a chat is opened and when the window gets focus', async () => {
  const resolveDraft = resolveLater(calls.readDraft);
  // Showing G5 during the setup may already have caused a read, so the count is compared with this
  // one instead of zero.
  const before = calls.readDraft.mock.calls.length;
  await open('G6');
  // The read may start a little after the chat has opened, so the test waits for it before it
  // resolves the draft.
  await vi.waitFor(() => expect(calls.readDraft.mock.calls.length).toBeGreaterThan(before));
  await resolveDraft('from the phone');
  expect([input().textContent, chat('G6').messageBody]).toEqual(['from the phone', 'from the phone']);
  calls.readDraft.mockResolvedValue('newer, from the phone');
  // The chat stays the same here, so the focus of the window alone has to cause a new read.
  await act(async () => void dispatchEvent(new Event('focus')));
  expect(input().textContent).toBe('newer, from the phone');
});

test('before sending a message, asks whether to format the text and whether to notify many people', async () => {
  calls.offerFormat.mockReturnValue(Promise.resolve({ send: true, formatted: 'Hello @channel' }));
  await write('hello @channel');
  await press('Enter');
  // Both questions are asked for the same message: accepting the new format does not skip the
  // question about notifying many people.
  expect([calls.offerFormat.mock.calls.length, calls.confirm.mock.calls.length]).toEqual([1, 1]);
  expect(sent()).toMatchObject([{ message: 'Hello @channel' }]);

  calls.offerFormat.mockReturnValue(null);
  // Answers the second question with no, after the formatting step has nothing to offer.
  calls.confirm.mockResolvedValue(false);
  await act(async () => {
    store.dispatch(toggleIsImpMsg(true));
    store.dispatch(backupPersonChosen({ chatId: 'G5', person: { id: 9, name: 'Ben', avatarUrl: '' } }));
  });
  await write('again @here');
  await press('Enter');
  // The count is still 1 from the first message, so the refused one was not sent.
  expect(sent()).toHaveLength(1);
  expect(input().textContent).toBe('again @here');
  const { sendBar, composer } = store.getState();
  // A refused message keeps its settings as well as its text, so the user can change it and send
  // it again without choosing them anew.
  expect([sendBar.isImportantMsg, composer.backup.G5?.person?.name]).toEqual([true, 'Ben']);
});

test.each(['isImportantMsg', 'isReadReceipt'] as const)(
  'asks the user to confirm a message with %s, and sends it to the right chat even if they have opened another one',
  async (flag) => {
    const isImportant = flag === 'isImportantMsg';
    // The two marks share one flow but arrive as different acknowledgement types: T for important
    // and R for a read receipt.
    const ackType = isImportant ? 'T' : 'R';
    const type = isImportant ? 'TOGGLE_IS_IMP_MSG' : 'TOGGLE_IS_READ_RECEIPT';
    const arm = () => act(async () => void store.dispatch({ type, flag: true }));
    await arm();
    await write('read this');
    await press('Enter');
    // Enter has only opened the question so far. Nothing may be sent before the answer.
    expect(sent()).toEqual([]);
    await open('G6');
    await act(async () => void store.dispatch(confirmedActionByKind(false)));
    // G6 is open when the answer comes, yet the message goes to G5, where it was written. The mark
    // is used up by this message, so the next one starts without it.
    expect(sent()).toMatchObject([{ message: 'read this', chatId: 'G5', ackType }]);
    expect(store.getState().sendBar[flag]).toBe(false);

    // Closing the dialog without a choice has the same effect as Cancel: the message isn't sent.
    await open('G5');
    await arm();
    await write('and this');
    await press('Enter');
    await act(async () => void store.dispatch(closeConfirmDialog()));
    // The text comes back some time after the dialog has closed, so the test waits for it.
    await vi.waitFor(() => expect(input().textContent).toBe('and this'));
    expect(store.getState().sendBar[flag]).toBe(false);

    // With this entry in the local storage, the question is skipped and Enter sends at once.
    localStorage.setItem(isImportant ? 'important_message_modal' : 'read_receipt_modal', 'true');
    // The cancelled attempt switched the mark off, so it has to be set again. The text is still in
    // the input and needs no new typing.
    await arm();
    await press('Enter');
    // Leaves out the first message, which was sent in the earlier part of this test.
    expect(sent().slice(1)).toMatchObject([{ message: 'and this', ackType }]);
  },
);

test.each([
  ['TOGGLE_IS_IMP_MSG', 'ImportantMessagesEnabled'],
  ['TOGGLE_IS_READ_RECEIPT', 'ReadReceiptRequestsEnabled'],
])(
  'when the user has switched on %s for the next message, switches it off if the company disables the setting %s',
  async (type, setting) => {
    const allow = (isAllowed: boolean) =>
      act(async () => void store.dispatch(authSliceActions.configSuccess({ conf: { [setting]: isAllowed } })));
    // Reads both marks, so the test also notices if the wrong one is switched.
    const marks = () => [store.getState().sendBar.isImportantMsg, store.getState().sendBar.isReadReceipt];
    await act(async () => void store.dispatch({ type, flag: true }));
    // Makes sure that the mark was really on. Otherwise, the check after disabling the setting
    // would pass without proving anything.
    expect(marks()).toContain(true);
    await allow(false);
    expect(marks()).toEqual([false, false]);
    // Allows the setting again, so that it does not stay disabled in the shared store for the
    // tests that follow.
    await allow(true);
  },
);

test('sends the text that the user was asked to confirm, even if they have typed something else since', async () => {
  // Keeps the question open while the user goes on typing and changes the chat.
  const answer = resolveLater(calls.confirm);
  await write('all to lunch @here');
  await press('Enter');
  await write('one more thing');
  // A second Enter during the open question sends nothing. Its text remains as the draft of G5 and
  // is found there at the end.
  await press('Enter');
  await open('G6');
  await write('for another');
  await answer(true);
  expect(sent()).toMatchObject([{ message: 'all to lunch @here', chatId: 'G5' }]);
  expect(input().textContent).toBe('for another');
  await open('G5');
  expect(input().textContent).toBe('one more thing');
});

test('if looking up a mention takes long, sends the message as soon as the user opens another chat or presses Enter again', async () => {
  // The promise is never settled, so the lookup of a mention takes for ever and only the two ways
  // out named in the title can send the message.
  vi.spyOn(chatService, 'mentionableUsers').mockReturnValue(new Promise(() => {}));
  /** Types text and puts the caret behind it, inside the text node, as a browser does. */
  const type = (text: string) =>
    act(async () => {
      // An empty string still creates a text node, which gives the caret a node to sit in when the
      // input is empty.
      if (!input().firstChild) input().append('');
      const node = input().firstChild as Text;
      node.data += text;
      getSelection()?.collapse(node, node.length);
      input().dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText' }));
    });
  await type('thanks @isa');
  await press('Enter');
  expect(sent()).toEqual([]);
  await open('G6');
  expect(sent()).toMatchObject([{ message: 'thanks @isa', chatId: 'G5' }]);
  // The text was sent on leaving G5, so it must neither remain as a draft there nor appear in G6.
  expect([chat().messageBody, input().textContent]).toEqual(['', '']);

  await type('@isa');
  await press('Enter');
  await type(' can you come');
  await press('Enter');
  expect(sent().slice(1)).toMatchObject([{ message: '@isa can you come', awaitedMention: '@isa', chatId: 'G6' }]);
});

test('warns when a text becomes too long, and does not send it', async () => {
  // Each ampersand takes five characters of markup but counts as one, so 4000 of them are 20,000
  // characters of markup and still within the limit.
  await write('&amp;'.repeat(4000));
  expect(calls.toast).not.toHaveBeenCalled();
  await write('&amp;'.repeat(4001));
  await write('&amp;'.repeat(4002));
  // The step from 4000 to 4001 shows the warning. The step from 4001 to 4002 shows none, because
  // the text was already too long.
  expect(calls.toast).toHaveBeenCalledTimes(1);
  await press('Enter');
  // Enter repeats the warning, so the user learns why nothing was sent.
  expect(calls.toast).toHaveBeenCalledTimes(2);
  expect(sent()).toEqual([]);
});

test('explains an incomplete slash command, but sends it as text if files are attached', async () => {
  await write('/remind later');
  await press('Enter');
  expect(calls.toast).toHaveBeenCalledWith('chat_slash_remind_usage', 'warning');
  expect(input().textContent).toBe('/remind later');
  // The text stays the same. Only the attached file makes the composer treat it as an ordinary
  // message.
  await change({ multimediaMessageBody: [file] });
  await press('Enter');
  expect(sent()).toMatchObject([{ message: '/remind later' }]);
});

test('closes the list of slash commands on a click outside the input', async () => {
  // The list of commands needs these two methods to find its place and to scroll, and jsdom
  // doesn't provide them.
  Range.prototype.getBoundingClientRect = () => document.body.getBoundingClientRect();
  Element.prototype.scrollIntoView = vi.fn();
  const isOpen = () => document.querySelector('[data-inline-suggestions]') !== null;
  await write('/re');
  // A click in the input must leave the list open, which shows that the place of the click decides
  // and not the click itself.
  await act(async () => input().click());
  expect(isOpen()).toBe(true);
  await act(async () => document.body.click());
  expect(isOpen()).toBe(false);
});

test('lets the user write and send messages while offline', async () => {
  await act(async () => void store.dispatch(navigationSliceActions.setOnlineStatus(false)));
  // Being offline disables some of the tools, but the input must stay editable.
  expect(input().getAttribute('contenteditable')).toBe('true');
  await write('still here');
  await press('Enter');
  expect(sent()).toMatchObject([{ message: 'still here' }]);
});

test('hides the tooltip of a switch on a click, so that it does not cover the next words', async () => {
  // The tooltip opens after a delay. Fake timers let the test pass it without waiting.
  vi.useFakeTimers();
  const button = document.getElementById('sendbar-read-receipt') as HTMLElement;
  await act(async () => void button.dispatchEvent(new MouseEvent('mouseenter')));
  await act(async () => void vi.advanceTimersByTime(300));
  const tooltip = () => document.querySelector('[role="tooltip"]');
  expect(tooltip()?.textContent).toBe('Set Read Receipt Required');
  await act(async () => button.click());
  // No time passes between the click and this check, so the tooltip has to disappear at once and
  // not after a delay.
  expect(tooltip()).toBeNull();
  vi.useRealTimers();
});

test('a second click on the emoji button closes the picker and returns to the same place in the text', async () => {
  guardInput();
  await write('Hello');
  input().focus();
  // Puts the caret after "He", so a return to the end of the text, at 5, could be told from a
  // return to the same place, at 2.
  getSelection()?.collapse(input().firstChild, 2);
  const button = document.querySelector<HTMLElement>('[data-testid="sendbar-emoji"]');
  await act(async () => button?.click());
  // Calling click() in a script does not move focus to the button as a mouse can, so the test does
  // it.
  button?.focus();
  await act(async () => button?.click());
  expect([button?.ariaExpanded, document.activeElement?.id]).toEqual(['false', 'editableDiv']);
  expect(getSelection()?.focusOffset).toBe(2);
});
