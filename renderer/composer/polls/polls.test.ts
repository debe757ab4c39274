// @vitest-environment jsdom
import { beforeEach, expect, it, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addMessages } from '../../conversation/store/messageUpdates';
import { lateBound } from '../../foundation/lateBound';
import { store } from '../../foundation/store/store';
import { announce } from '../../realtime/featureHooks';
import type { Poll } from '../../server/chatAdapters/records';
import { aMessage } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import * as service from '../../server/chatService/composerExtras';
import { threadsActions } from '../../threads/threadsSlice';
import { closePollAsync, createPollAsync, openPollDialog, votePollAsync } from './pollActions';
import '../joinRealtime';
import '../../threads/joinRealtime';

/**
 * The tests share this one store, so whatever a test leaves in it stays there until beforeEach
 * resets it.
 */
const { dispatch, getState } = store;
/**
 * The poll as the server sends it. It has no my_votes and no closed field, and tests add these
 * where they matter.
 */
const payload = {
  id: 3,
  question: 'Tea?',
  options: [
    { text: 'Yes', votes: 1 },
    { text: 'No', votes: 0 },
  ],
};
/**
 * The poll as the client stores it. Its options are empty by default, so the vote counts 1 and 0
 * in a stored poll can only have come from the server's payload.
 */
const poll = (changes: Partial<Poll> = {}): Poll => ({
  id: 3,
  question: 'Tea?',
  options: [],
  totalVotes: 0,
  voterCount: 0,
  myVotes: [],
  closed: false,
  allowMultiple: false,
  authorId: 7,
  ...changes,
});
/**
 * Finds the message by its client ID "m", while votes and events address it by room 5 and server
 * ID 77.
 */
const stored = () => getState().messages.byId.get('m')?.poll;

beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // The stored vote for option 1 lets the event tests tell whether the user's own choice survives
  // an update.
  dispatch(addMessages({ m: aMessage({ id: 'm', serverId: 77, teamId: 5, poll: poll({ myVotes: [1] }) }) }));
  // createPollAsync takes no room as an argument. The room 5 that the tests expect in the request
  // comes from this dialog.
  dispatch(openPollDialog({ chatId: 'G5', roomId: 5 }));
});

// The rows cover a blank question, a single option that isn't blank, eleven options (one above the
// limit), and "Yes" with "yes ", which are equal once spaces and upper case are ignored.
test.each([
  [' ', ['A', 'B'], 'Write the question.'],
  ['Tea?', ['A', ' '], 'Give at least two options.'],
  ['Tea?', [...'ABCDEFGHIJK'], 'A poll can have up to 10 options.'],
  ['Tea?', ['Yes', 'yes ', 'No'], 'Each option must be different.'],
])('rejects a poll with the question "%s" and the options %j', async (question, options, error) => {
  const create = vi.spyOn(service, 'createPoll');
  expect(await dispatch(createPollAsync({ question, options }))).toBe(false);
  // The dialog stays open with the error and is no longer submitting, so the user can correct the
  // poll and try again.
  expect(getState().composer.poll).toMatchObject({ submitting: false, error });
  expect(create).not.toHaveBeenCalled();
});

it('posts a poll without its empty options, and shows the message immediately', async () => {
  const create = vi.spyOn(service, 'createPoll').mockResolvedValue({ message: { id: 9 } });
  // Returns a plain object with a type, because the store accepts that as an action.
  const messageCreated = vi.fn(() => ({ type: 'shown' }));
  vi.spyOn(lateBound, 'getTarnisRealtimeActions').mockReturnValue({ messageCreated } as never);
  expect(await dispatch(createPollAsync({ question: ' Tea? ', options: ['A', '', ' B'] }))).toBe(true);
  // The question and the options are trimmed, and the empty option is dropped: "A", "" and " B"
  // become "A" and "B". The room and the session come from the store.
  expect(create).toHaveBeenCalledWith('t', 5, { question: 'Tea?', options: ['A', 'B'], allowMultiple: undefined });
  expect(messageCreated).toHaveBeenCalledWith({ roomId: 5, message: { id: 9 } });
  expect(getState().composer.poll).toBeNull();
});

it('posts a poll only once if the response is lost', async () => {
  // With fake timers, the waiting time between the failed request and the final answer passes
  // without delaying the test.
  vi.useFakeTimers();
  const messageCreated = vi.fn(() => ({ type: 'shown' }));
  vi.spyOn(lateBound, 'getTarnisRealtimeActions').mockReturnValue({ messageCreated } as never);
  // This is how fetch fails when no response arrives. The client can't tell from it whether the
  // server has stored the poll.
  const create = vi.spyOn(service, 'createPoll').mockRejectedValue(new TypeError('Failed to fetch'));
  // Has the signed-in user's ID, the current time, and the same question and options as the poll
  // that the test posts, so it can be recognised as that poll.
  const posted = { id: 90, user_id: 7, created_at: new Date().toISOString(), poll: payload };
  const list = vi.spyOn(chatService, 'listMessages');
  // Differs from the posted poll only in its ID and question. It must not be mistaken for it, so
  // the first attempt has to report a failure.
  const other = { ...posted, id: 89, poll: { ...payload, question: 'Coffee?' } };
  list.mockResolvedValue({ messages: [other] } as never);
  const post = async () => {
    // The result is awaited only after the clock has moved. Nothing else moves the fake clock, so
    // awaiting it here could block the test forever.
    const posting = dispatch(createPollAsync({ question: 'Tea?', options: ['Yes', 'No'] }));
    await vi.advanceTimersByTimeAsync(10_000);
    return posting;
  };
  expect(await post()).toBe(false);
  // The first request has reached the server by now. So the second attempt finds the poll and doesn't post it again.
  list.mockResolvedValue({ messages: [other, posted] } as never);
  expect(await post()).toBe(true);
  // One request for both attempts, and the dialog has closed because the poll was found in the
  // room.
  expect([create.mock.calls.length, getState().composer.poll]).toEqual([1, null]);
  vi.useRealTimers();
});

// Null means that the dialog closes. The code still_sending counts as success, and its message is
// not shown. Any text from the "forbidden" refusal appears in the dialog, which stays open.
test.each([
  [{ status: 409, error: { code: 'still_sending', message: 'Wait' } }, null],
  [
    { status: 403, error: { code: 'forbidden', message: 'Not here.' } },
    { submitting: false, error: 'Not here.' },
  ],
])(
  'after the server has responded to a new poll with the error %j, the state of the poll dialog is %j',
  async (refusal, dialog) => {
    vi.spyOn(service, 'createPoll').mockRejectedValue(refusal);
    expect(await dispatch(createPollAsync({ question: 'Tea?', options: ['A', 'B'] }))).toBe(dialog === null);
    // toMatchObject needs an object to compare with, so the closed dialog has its own check.
    if (dialog) expect(getState().composer.poll).toMatchObject(dialog);
    else expect(getState().composer.poll).toBeNull();
  },
);

// Each row gives the poll's state, the clicked option and the votes to send. With a single choice,
// a click replaces the vote, or removes it if that option was chosen. With several choices, a
// click adds or removes one option: [2] and a click on 0 give [0, 2], in ascending order.
test.each([
  [{ myVotes: [] }, 1, [1]],
  [{ myVotes: [0] }, 1, [1]],
  [{ myVotes: [1] }, 1, []],
  [{ myVotes: [2], allowMultiple: true }, 0, [0, 2]],
  [{ myVotes: [0, 2], allowMultiple: true }, 0, [2]],
])('in a poll with %j, a click on option %i sends the votes %j', async (changes, option, choice) => {
  const vote = vi.spyOn(service, 'votePoll').mockResolvedValue({ poll: { ...payload, my_votes: choice } });
  // Without a copy from the server, the votes to send are worked out from the poll in the address.
  vi.spyOn(chatService, 'readOneMessage').mockResolvedValue(null);
  const address = { roomId: 5, serverId: 77, poll: poll(changes) };
  // Both clicks happen before the first request has finished. The second returns false and sends
  // nothing, otherwise it could undo the first.
  expect(
    await Promise.all([dispatch(votePollAsync(address, option)), dispatch(votePollAsync(address, option))]),
  ).toEqual([true, false]);
  expect(vote.mock.calls).toEqual([['t', 5, 3, choice]]);
  expect(stored()).toMatchObject({ myVotes: choice, options: [{ votes: 1 }, { votes: 0 }] });
});

it('when the user votes, keeps their votes from another device, and shows the poll as closed if it was closed meanwhile', async () => {
  // The server already has a vote for option 2, which the poll on the screen doesn't show yet.
  const there = { poll: { ...payload, my_votes: [2], allow_multiple: true } };
  vi.spyOn(chatService, 'readOneMessage').mockResolvedValue(there as never);
  // The event that closes the poll arrives while the vote is still on its way. The response has no
  // closed field, so it must not reopen the poll.
  const vote = vi.spyOn(service, 'votePoll').mockImplementation(async () => {
    await dispatch(announce('pollChanged', { roomId: 5, serverId: 77, poll: { ...payload, closed: true } }));
    return { poll: { ...payload, my_votes: [0, 2] } };
  });
  const shown = poll({ myVotes: [], allowMultiple: true });
  expect(await dispatch(votePollAsync({ roomId: 5, serverId: 77, poll: shown }, 0))).toBe(true);
  // The click on option 0 is added to the server's [2]. Based on the empty votes on the screen, it
  // would send [0] and delete the other vote.
  expect(vote).toHaveBeenCalledWith('t', 5, 3, [0, 2]);
  expect(stored()).toMatchObject({ closed: true, myVotes: [0, 2] });
});

it('shows a vote at once, and removes it again if the server refuses it', async () => {
  vi.spyOn(service, 'votePoll').mockRejectedValue({ status: 403, error: { message: 'Too late.' } });
  // Not awaited yet, so that the store can be checked before the refusal is handled.
  const voting = dispatch(votePollAsync({ roomId: 5, serverId: 77, poll: poll({ myVotes: [0] }) }, 1));
  expect(stored()).toMatchObject({ myVotes: [1] });
  expect(await voting).toBe(false);
  // The votes go back to those of the poll passed to the action, which are [0], and not to the [1]
  // that beforeEach stored.
  expect(stored()).toMatchObject({ myVotes: [0] });
});

it('shows why the server refuses to close a poll, and sends no request if the poll is already closed', async () => {
  const close = vi.spyOn(service, 'closePoll').mockRejectedValue({ status: 403, error: { message: 'Not yours.' } });
  const address = { roomId: 5, serverId: 77 };
  expect(await dispatch(closePollAsync({ ...address, poll: poll() }))).toBe(false);
  // Errors are keyed by poll ID, here 3. The poll is no longer busy, so the user can try again.
  expect(getState().composer).toMatchObject({ pollBusy: [], pollErrors: { 3: 'Not yours.' } });
  expect(await dispatch(closePollAsync({ ...address, poll: poll({ closed: true }) }))).toBe(false);
  // Still the one request from the first attempt, because the closed poll is turned away before
  // anything is sent.
  expect(close).toHaveBeenCalledOnce();
});

it('when an event updates the votes in a poll, keeps the options that the user has chosen', async () => {
  // The event's my_votes is empty, yet the stored choice [1] must remain. The counts and the
  // closed state are taken from the event.
  await dispatch(
    announce('pollChanged', { roomId: 5, serverId: 77, poll: { ...payload, my_votes: [], closed: true } }),
  );
  expect(stored()).toMatchObject({ closed: true, myVotes: [1], options: [{ votes: 1 }, { votes: 0 }] });
});

it('when an event updates a poll that only the open thread has loaded, keeps the options that the user has chosen', async () => {
  // No message in the main message store has server ID 80, so the update must reach the copy in
  // the thread panel.
  const root = { id: 'root', serverId: 80, poll: poll({ myVotes: [1] }) } as never;
  dispatch(threadsActions.panelOpened({ chatId: 'G5', roomId: 5, rootServerId: 80, highlightServerId: null, root }));
  await dispatch(announce('pollChanged', { roomId: 5, serverId: 80, poll: { ...payload, my_votes: [] } }));
  expect(getState().threads.panel?.root?.poll).toMatchObject({ myVotes: [1], options: [{ votes: 1 }, { votes: 0 }] });
});
