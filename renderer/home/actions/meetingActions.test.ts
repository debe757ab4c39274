// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { aNote } from '../../aiNotepad/testRecords';
import { store } from '../../foundation/store/store';
import { AppRequestError } from '../../server/appRequest';
import { transactions } from '../../server/transactions';
import type { ScheduleEvent, ScheduleInvite } from '../homeSchemas';
import { homeService } from '../homeService';
import type { TodayRunner } from '../useTodayRunner';
import { meetingActions } from './meetingActions';
import type { ActionTools } from './todayActions';

/**
 * The actions return nothing, so the tests wait for this promise to know that the last action has
 * ended.
 */
let running = Promise.resolve();
const runner: Partial<TodayRunner> = {
  // Runs the step at once, with an `isHere` that says yes, so the code after each wait is carried
  // out too.
  runTodayAction: (step) => (running = step(() => true)),
  tell: vi.fn(),
  rowsHaveMoved: vi.fn(),
};
const actionsWith = (dispatch: unknown) =>
  meetingActions({ runner, schedule: null, dispatch, getState: store.getState } as unknown as ActionTools);

it('shows no error when the reply to an invitation was saved but the response was lost', async () => {
  // With fake timers, a wait before the repeated request takes no real time.
  vi.useFakeTimers();
  const reply = vi.spyOn(homeService, 'rsvp').mockRejectedValueOnce(new AppRequestError('No answer', 502));
  // Applies from the second call on, because the single rejection above is used up first. The test
  // therefore expects two requests but only one message.
  reply.mockResolvedValue({});
  actionsWith(async () => {}).answer({ event_id: 5, url: '' } as ScheduleInvite, 'yes');
  await vi.runAllTimersAsync();
  await running;
  expect([reply.mock.calls.length, vi.mocked(runner.tell)?.mock.calls]).toEqual([2, [['Answer saved.']]]);
});

it('puts the text cursor into the new note when the user takes notes for an event', async () => {
  vi.spyOn(transactions, 'postRequest').mockResolvedValue({ meeting: aNote(7) });
  const event = { title: 'Budget', notes: { calendar_event_id: 'e1' } } as ScheduleEvent;
  // Uses the store's real dispatch, because the test checks the state that opening the note leaves
  // behind.
  actionsWith(store.dispatch).takeNotes(event);
  await running;
  expect(store.getState().aiNotepad.noteEditorFocusFor).toEqual(aNote(7).id);
});
