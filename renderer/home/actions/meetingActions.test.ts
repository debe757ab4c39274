// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import { AppRequestError } from '../../server/appRequest';
import type { ScheduleInvite } from '../homeSchemas';
import { homeService } from '../homeService';
import type { TodayRunner } from '../useTodayRunner';
import { meetingActions } from './meetingActions';
import type { ActionTools } from './todayActions';

it('tells of no failure when only the answer to a reply was lost', async () => {
  vi.useFakeTimers();
  const reply = vi.spyOn(homeService, 'rsvp').mockRejectedValueOnce(new AppRequestError('No answer', 502));
  reply.mockResolvedValue({});
  let running = Promise.resolve();
  const runner: Partial<TodayRunner> = {
    runTodayAction: (step) => (running = step(() => true)),
    tell: vi.fn(),
    rowsHaveMoved: vi.fn(),
  };
  const tools = {
    runner,
    schedule: null,
    dispatch: async () => {},
    getState: store.getState,
  } as unknown as ActionTools;
  meetingActions(tools).answer({ event_id: 5, url: '' } as ScheduleInvite, 'yes');
  await vi.runAllTimersAsync();
  await running;
  expect([reply.mock.calls.length, vi.mocked(runner.tell)?.mock.calls]).toEqual([2, [['Answer saved.']]]);
});
