// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import { AppRequestError } from '../../server/appRequest';
import { chatService } from '../../server/chatService/chatService';
import type { TodayReminderEntry } from '../todayModel';
import type { TodayRunner } from '../useTodayRunner';
import { reminderActions } from './reminderActions';
import type { ActionTools } from './todayActions';

/**
 * Has a room and a message, which snoozing requires. It is not delivered yet, so onDone sends a
 * request instead of hiding it locally.
 */
const ENTRY = { reminder: { id: 3, room_id: 7, message_id: 9 }, delivered: false } as unknown as TodayReminderEntry;

let running: Promise<void>;
const runner = {
  runTodayAction: (step: (isHere: () => boolean) => Promise<void>) => (running = step(() => true)),
  tell: vi.fn(),
  rowsHaveMoved: vi.fn(),
} satisfies Partial<TodayRunner>;

function actions() {
  // This dispatch does nothing, so the store does not change. The tests look at the requests and
  // at the calls to the runner instead.
  const tools = { runner, schedule: null, dispatch: async () => {}, getState: store.getState };
  return reminderActions(tools as unknown as ActionTools);
}

beforeEach(() => {
  vi.useFakeTimers();
  // The runner's mocks are shared by the tests. Without this, the second test would also count the
  // row that moved in the first.
  vi.clearAllMocks();
});

it('treats a reminder as done if the server has deleted it but the response was lost', async () => {
  const cancel = vi.spyOn(chatService, 'cancelReminder').mockRejectedValueOnce(new AppRequestError('No answer', 504));
  // The repeat finds no reminder. For a deletion this means that the goal is reached, so the row
  // still leaves once after two requests.
  cancel.mockRejectedValue(new AppRequestError('No such reminder', 404));
  actions().onDone(ENTRY);
  await vi.runAllTimersAsync();
  await running;
  expect([cancel.mock.calls.length, runner.rowsHaveMoved.mock.calls.length]).toEqual([2, 1]);
});

it('repeats the request to snooze a reminder if the response was lost', async () => {
  const set = vi.spyOn(chatService, 'setMessageReminder').mockRejectedValueOnce(new AppRequestError('No answer', 504));
  // The repeated request succeeds. The response has no message of its own, so the action falls
  // back to its translated text.
  set.mockResolvedValue({ reminder: { id: 3 } });
  actions().onSnooze(ENTRY, 'in_1_hour' as never);
  await vi.runAllTimersAsync();
  await running;
  expect([set.mock.calls.length, runner.rowsHaveMoved.mock.calls.length]).toEqual([2, 1]);
});
