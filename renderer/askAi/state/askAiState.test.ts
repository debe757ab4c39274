// @vitest-environment jsdom
import { beforeEach, expect, it } from 'vitest';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { selectAskAiDraft, selectAskAiUploads } from './askAiSelectors';
import { askAiActions as actions } from './askAiSlice';

const { dispatch, getState } = store;
/**
 * Reads the state anew on each call. A state object kept in a variable would not show the effect
 * of later actions.
 */
const askAi = () => getState().askAi;
const last = () => askAi().messages.at(-1);
/**
 * Without a `turn_id`, `metadata` is undefined, as in a report that doesn't say which answer has
 * ended. `more` adds further metadata, such as a confirmation ID, and has no effect without a
 * `turn_id`.
 */
const complete = (answer: string, turn_id?: string, more = {}) =>
  dispatch(actions.askAiStreamCompleted({ answer, metadata: turn_id && { turn_id, ...more } }));
/**
 * Brings the store to the point where a question was asked and its answer is being written, but
 * has no text yet.
 */
const begin = (conversationId = 'c1') => {
  dispatch(actions.askAiConversationSet({ conversationId }));
  dispatch(actions.askAiMessageAdded({ content: 'Q' }));
  dispatch(actions.askAiStreamStarted());
};

// All tests share one store, so messages and drafts of one test would otherwise show up in the
// next. `void` discards the action that `dispatch` returns.
beforeEach(() => void dispatch({ type: 'navigation/resetStates' }));

it('shows an answer only once, even if the server reports its end twice', () => {
  begin();
  dispatch(actions.askAiDeltaReceived({ text: 'Hel' }));
  expect(askAi()).toMatchObject({ status: 'streaming', statusText: 'ask_ai_progress_writing' });
  complete('Hello', 't1');
  // The end is repeated once with the same turn ID and once without any. Neither may add a second
  // 'Hello' or clear the stored turn ID.
  complete('Hello', 't1');
  complete('Hello');
  expect(askAi().messages).toEqual([
    { role: 'user', content: 'Q' },
    { role: 'assistant', content: 'Hello', partial: false, turnId: 't1' },
  ]);
  begin('c2');
  // A late report for `t1` arrives while the answer in `c2` is being written. It must not end that
  // answer, which therefore stays partial.
  complete('Hello', 't1');
  expect([askAi().status, last()?.partial]).toEqual(['streaming', true]);
  // An answer of spaces ends the stream, but doesn't make `c2` unread. The list still contains
  // only `c1`, whose answer had text.
  complete('  ', 't2');
  expect(askAi()).toMatchObject({ status: 'idle', unreadConversationIds: ['c1'] });
});

it('keeps the text of an interrupted answer, but removes the answer if it is empty', () => {
  begin();
  dispatch(actions.askAiDeltaReceived({ text: 'Half' }));
  dispatch(actions.askAiStreamFailed({ message: 'lost' }));
  expect([last(), askAi().error]).toEqual([{ role: 'assistant', content: 'Half', partial: false }, 'lost']);
  const finished = [{ role: 'assistant', content: 'Whole' }] as const;
  // The conversation has two messages, the question at index 0 and 'Half' at index 1. Starting at
  // 2 would leave the interrupted answer in place, so the error has to remain.
  dispatch(actions.askAiFailedTurnReplaced({ from: 2, messages: [...finished] }));
  expect(askAi().status).toBe('error');
  // Starting at 1 replaces 'Half' with 'Whole'. The question is kept, so there are still two
  // messages, and the error is over.
  dispatch(actions.askAiFailedTurnReplaced({ from: 1, messages: [...finished] }));
  expect([askAi().status, last()?.content, askAi().messages.length]).toEqual(['idle', 'Whole', 2]);
  begin();
  // No text has arrived before the cancellation, so the empty answer disappears and the question
  // is the last message again.
  dispatch(actions.askAiCancelled());
  expect(last()?.role).toBe('user');
});

it('asks for a confirmation only once, and never shows the result of the action in another conversation', () => {
  begin();
  dispatch(actions.askAiConfirmationRequested({ confirmationId: 'k' }));
  const resolved = { confirmationId: 'k', resolved: 'approved', text: 'Done' } as const;
  dispatch(actions.askAiConfirmationResolved(resolved));
  expect(last()?.content).toBe('Done');
  dispatch(actions.askAiNewChatStarted());
  // The same result arrives again after a new chat was opened. That chat doesn't contain the
  // confirmation, so it must stay empty.
  dispatch(actions.askAiConfirmationResolved(resolved));
  expect(askAi().messages).toEqual([]);

  begin('c3');
  dispatch(actions.askAiConfirmationRequested({ confirmationId: 'k' }));
  dispatch(actions.askAiConfirmationResolved({ confirmationId: 'k', resolved: 'declined' }));
  // The final report names the confirmation `k` once more. This must not reopen it, because the
  // user has already declined.
  complete('Bye', 't3', { confirmation_id: 'k' });
  expect(last()?.confirmation?.resolved).toBe('declined');
});

it('adds further text to an answer after the user has confirmed an action in it', () => {
  begin();
  dispatch(actions.askAiDeltaReceived({ text: 'I will.' }));
  dispatch(actions.askAiConfirmationRequested({ confirmationId: 'k' }));
  dispatch(actions.askAiConfirmationResolved({ confirmationId: 'k', resolved: 'approved', text: 'Sent' }));
  // 'Sent' is now the last message, but the answer before it is still partial. New text has to go
  // to the partial message, not simply to the last one.
  dispatch(actions.askAiDeltaReceived({ text: ' Anything else?' }));
  // Reduces each message to its text and whether it is still being written. A missing `partial`
  // counts as false. The callers skip the first entry, which is the question.
  const contents = () => askAi().messages.map(({ content, partial = false }) => [content, partial]);
  expect(contents().slice(1)).toEqual([
    ['I will. Anything else?', true],
    ['Sent', false],
  ]);
  // The end of the stream also has to find the answer above 'Sent'. Otherwise 'I will.' would stay
  // partial, or its text would appear twice.
  complete('I will. Anything else?', 't1');
  expect([askAi().status, ...contents().slice(1)]).toEqual([
    'idle',
    ['I will. Anything else?', false],
    ['Sent', false],
  ]);
});

it('keeps attached files, submitted forms and confirmed actions when a conversation is loaded again', () => {
  const file = { signed_id: 's', filename: 'a.png', content_type: 'image/png', byte_size: 1 };
  dispatch(actions.askAiConversationSet({ conversationId: 'c1' }));
  dispatch(actions.askAiMessageAdded({ content: 'Q', attachments: [file] }));
  dispatch(actions.askAiStreamStarted());
  complete('A', 't1', { confirmation_id: 'k' });
  dispatch(actions.askAiConfirmationResolved({ confirmationId: 'k', resolved: 'approved' }));
  // Index 1 is the answer, because the conversation consists of one question and one answer at
  // this point.
  dispatch(actions.askAiFormResolved({ index: 1, formKey: 'f', form: { state: 'submitted' } }));
  dispatch(actions.askAiMessageEscalated({ turnId: 't1' }));
  // The server's version has an older turn with the same question 'Q', and reports the
  // confirmation as expired. It lacks the file, the form and the escalation, which only the local
  // messages contain.
  const read = [
    { role: 'user', content: 'Q', timestamp: 1 },
    { role: 'assistant', content: 'Older', turnId: 't0' },
    { role: 'user', content: 'Q', timestamp: 2 },
    { role: 'assistant', content: 'A', turnId: 't1', confirmation: { confirmationId: 'k', resolved: 'expired' } },
  ] as const;
  dispatch(actions.askAiHistoryLoaded({ conversationId: 'c1', messages: [...read] }));
  // The older turn must stay as it was read. Matching questions by text alone could attach the
  // file to the first 'Q' instead of the one with timestamp 2.
  expect(askAi().messages.slice(0, 2)).toEqual(read.slice(0, 2));
  // The local 'approved' wins over the server's 'expired'.
  expect(askAi().messages.slice(2)).toMatchObject([
    { timestamp: 2, attachments: [file] },
    { escalated: true, forms: { f: { state: 'submitted' } }, confirmation: { resolved: 'approved' } },
  ]);
  // The reloaded conversation already contains the response to this form, so the response must not be added a second
  // time.
  const outcome = { role: 'assistant', content: 'Thanks', turnId: 't2' } as const;
  dispatch(actions.askAiHistoryLoaded({ conversationId: 'c1', messages: [...read, outcome] }));
  // The text differs from the loaded 'Thanks' only by a space at the end, and must still be
  // recognized as the same response. The count stays at five.
  dispatch(actions.askAiFormResolved({ index: 3, formKey: 'g', form: { state: 'submitted' }, text: 'Thanks ' }));
  expect(askAi().messages).toHaveLength(5);
  const open = (conversationId: string) => {
    dispatch(actions.askAiThreadResumed({ conversationId }));
    dispatch(actions.askAiHistoryLoaded({ conversationId, messages: [...read] }));
    return askAi().messages;
  };
  // `c2` is loaded with the same turn IDs as `c1`, but must not receive its form or escalation.
  // These belong to `c1` and return when it is opened again.
  expect(open('c2')).toEqual(read);
  expect(open('c1')[3]).toMatchObject({ escalated: true, forms: { f: { state: 'submitted' } } });
});

it('keeps a separate draft for each conversation', () => {
  dispatch(actions.askAiDraftChanged({ draft: 'First' }));
  dispatch(actions.askAiConversationSet({ conversationId: 'c1' }));
  dispatch(actions.askAiConversationSet({ conversationId: 'c2' }));
  // The draft was written before the conversation had an ID, so it moved to `c1` when that ID was
  // set. Switching from `c1` to `c2` moves nothing.
  expect([selectAskAiDraft(getState()), askAi().drafts]).toEqual(['', { c1: 'First' }]);
  dispatch(actions.askAiNewChatStarted());
  dispatch(actions.askAiDraftChanged({ draft: 'Nowhere yet' }));
  dispatch(actions.askAiThreadResumed({ conversationId: 'c1' }));
  // The server creates the new chat only after the user has gone back to `c1`. Its draft has to
  // follow it to `c3`, while `c1` stays open with its own draft.
  dispatch(actions.askAiNewChatMade({ conversationId: 'c3' }));
  expect(askAi()).toMatchObject({ conversationId: 'c1', drafts: { c1: 'First', c3: 'Nowhere yet' } });
  // The user has asked nothing in the previous new chat, so its draft is moved to the chat that they open now.
  dispatch(actions.askAiNewChatStarted());
  expect(selectAskAiDraft(getState())).toBe('Nowhere yet');
  dispatch(
    actions.askAiChatVerbHeld({ question: 'Q', chatVerb: { verb: 'summarize', roomId: 1, threadRootId: null } }),
  );
  // The slice matches this action by its type string. Using the real action creator makes the test
  // fail if the two no longer agree. The question text survives the change of chat, only the task
  // is dropped.
  dispatch(navigationSliceActions.selectChat('other'));
  expect([askAi().heldChatVerb, askAi().seedDraft]).toEqual([null, 'Q']);
});

it('adds an uploaded file to the question for which it was chosen', () => {
  const upload = { id: 'u', fileKey: {}, filename: 'a.png', status: 'uploading' } as const;
  const file = {
    signed_id: 's',
    filename: 'a.png',
    content_type: 'image/png',
    byte_size: 1,
    previewKey: upload.fileKey,
  };
  dispatch(actions.askAiConversationSet({ conversationId: 'c1' }));
  dispatch(actions.askAiQuestionEditStarted({ content: 'Again' }));
  // Because `c1` has an open edit, the upload belongs to that edit and not to the draft of `c1`.
  dispatch(actions.askAiUploadsQueued([upload]));
  dispatch(actions.askAiNewChatStarted());
  expect(selectAskAiUploads(getState())).toEqual([]);
  // The action contains only the upload's ID, and another chat is open by now. The file must still
  // reach the edit in `c1`, with the identical `previewKey` object.
  dispatch(actions.askAiUploadCompleted({ id: 'u', attachment: file }));
  expect(askAi().questionEdits.c1?.attachments[0]?.previewKey).toBe(upload.fileKey);
  // A repeated completion finds no waiting upload, so it adds neither a second attachment nor one
  // to the draft.
  dispatch(actions.askAiUploadCompleted({ id: 'u', attachment: file }));
  expect([askAi().questionEdits.c1?.attachments.length, askAi().pendingAttachments]).toEqual([1, {}]);
});

it('when dictated words arrive late, adds them to the conversation in which the user has spoken them', () => {
  const say = (conversation: string, words: string) => dispatch(actions.askAiWordsDictated({ conversation, words }));
  dispatch(actions.askAiNewChatStarted());
  begin('c7');
  // The empty key stands for the new chat in which the dictation began. That chat has become `c7`
  // in the meantime, so the words belong there.
  say('', 'about the lease');
  expect(askAi().drafts).toEqual({ c7: 'about the lease' });
  dispatch(actions.askAiNewChatStarted());
  dispatch(actions.askAiThreadResumed({ conversationId: 'c7' }));
  // This dictation began in the second new chat, which has no ID yet. The words must wait under
  // the empty key and not go to `c7`, although `c7` is open and was the previous new chat.
  say('', 'of the other');
  expect(askAi().drafts).toEqual({ c7: 'about the lease', '': 'of the other' });
});
