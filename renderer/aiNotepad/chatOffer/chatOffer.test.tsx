// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { meetingUpserted } from '../aiNotepadSlice';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { ChatOffer } from './ChatOffer';
import { summariseTaskOwners } from './summariseTaskOwners';

const { dispatch } = store;
/**
 * Undefined when the bar isn't drawn, which is how the tests check that there is no offer.
 */
const bar = () => document.querySelector('[data-testid=notepad-chat-offer]')?.textContent;

const of = (user_id: number, name = '') => ({ task: { id: 1 }, assignee: { user_id, name } });
// The asking user is 7. Their own tasks and entries without a task don't count, so the first case
// gives "none". Two tasks of user 8 are still one owner, and the name may come from either entry.
// Without any name the result is "owners".
test.each([
  [[of(7, 'Me'), { task: null, assignee: { user_id: 8 } }], { kind: 'none' }],
  [[of(8, ' Ana ')], { kind: 'one', name: 'Ana' }],
  [[of(8), of(8, 'Ana')], { kind: 'many', name: 'Ana' }],
  [[of(8)], { kind: 'owners' }],
  [[of(8, 'Ana'), of(9, 'Bo')], { kind: 'people', count: 2 }],
])('says which other users have tasks from a note: %j', (items, owners) => {
  // The user id is a string here but a number in the items, so this also checks that the two forms
  // match.
  expect(summariseTaskOwners(items, '7')).toEqual(owners);
});

beforeEach(() => {
  endSession();
  // Settled offers are kept in local storage and would otherwise hide the bar in the next test.
  localStorage.clear();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
});

test('offers to post the notes of a finished meeting to its chat, until the user posts them or dismisses the offer', async () => {
  const chat = { room_id: 3, name: '#crew', kind: 'channel' as const };
  const ask = vi.spyOn(service, 'getSuggestedChat').mockResolvedValue(chat);
  for (const id of [5, 6]) dispatch(meetingUpserted(aNote(id, { status: 'processing' })));
  const draw = pageForTest();
  const onPreview = vi.fn();
  // The key mounts a new component for each note, so hiding one offer in component state can't
  // affect the other note.
  const show = (id: number, posted = 0) =>
    draw(<ChatOffer key={id} meetingId={id} postedNonce={posted} onPreview={onPreview} />);
  await show(5);
  // While the meeting is still being processed, the chat isn't even requested.
  expect([bar(), ask.mock.calls.length]).toEqual([undefined, 0]);
  for (const id of [5, 6]) await act(async () => void dispatch(meetingUpserted(aNote(id, { status: 'completed' }))));
  await vi.waitFor(() => expect(bar()).toContain('Notes are ready. Post them to #crew?'));
  await act(async () => void dispatch(navigationSliceActions.setOnlineStatus(false)));
  expect(bar()).toBeUndefined();
  await act(async () => void dispatch(navigationSliceActions.setOnlineStatus(true)));
  // The first button is the preview. It only calls `onPreview` and doesn't settle the offer.
  await act(async () => document.querySelector<HTMLElement>('section button')?.click());
  expect(onPreview).toHaveBeenCalledExactlyOnceWith(chat);
  // The same key keeps the component mounted, so the nonce goes from 0 to 1 as it does after a
  // post, and that settles the offer.
  await show(5, 1);
  expect(bar()).toBeUndefined();

  await show(6);
  await vi.waitFor(() => expect(bar()).toBeDefined());
  await act(async () => document.querySelector<HTMLElement>('section button + button')?.click());
  // Both notes are mounted again with a nonce of 0, so only the stored entries can hide the offers
  // now: 5 was posted and 6 was dismissed.
  for (const id of [5, 6]) {
    await show(id);
    expect(bar()).toBeUndefined();
  }
});

test('“Not now” hides the offer even if this can’t be stored', async () => {
  vi.spyOn(service, 'getSuggestedChat').mockResolvedValue({ room_id: 3, name: '#crew', kind: 'channel' });
  dispatch(meetingUpserted(aNote(5, { status: 'completed' })));
  await pageForTest()(<ChatOffer meetingId={5} onPreview={() => {}} />);
  await vi.waitFor(() => expect(bar()).toBeDefined());
  // Storing now fails, so the bar can disappear only through the component's own state.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full');
  });
  await act(async () => document.querySelector<HTMLElement>('section button + button')?.click());
  expect(bar()).toBeUndefined();
});
