// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { settle } from '../../foundation/testing/settle';
import { statusActions } from '../../people/status/statusSlice';
import { chatService } from '../../server/chatService/chatService';
import { type TodayRunner, useTodayRunner } from '../useTodayRunner';
import type { TodayActions } from './todayActions';
import { useTodayActions } from './useTodayActions';

const now = Date.parse('2024-09-06T09:00:00Z');
let runner: TodayRunner;
let actions: TodayActions;

/**
 * Draws nothing. Each render puts the current runner and actions into the variables above, so the
 * test always reads the latest ones.
 */
function Today() {
  runner = useTodayRunner();
  // The same day as `now` in UTC, so the schedule and the clock agree about what today is.
  const schedule = { date: '2024-09-06', zone: 'UTC' } as never;
  actions = useTodayActions({ runner, schedule, you: null, now, open: () => {} });
  return null;
}

it('shows why a status from an earlier day could not be cleared, and clears it on the next attempt', async () => {
  const own = { emoji: null, text: 'At the fair', expiresAt: null, dnd: false, dndUntil: null, outOfOffice: false };
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // Two days of 86,400,000 ms before `now` is 4 September, 09:00 UTC, so the status comes from an
  // earlier day.
  store.dispatch(statusActions.ownStatusLoaded({ ...own, updatedAt: now - 2 * 86_400_000 }));
  await pageForTest()(<Today />);
  // Looks up `actions` at each call, so the second attempt runs the suggestion of the latest
  // render and not the one from before the error.
  const clear = () =>
    act(async () => {
      actions.statusSuggestion?.run();
      await settle();
    });
  const write = vi.spyOn(chatService, 'setOwnStatus').mockRejectedValueOnce({ error: 'Not now.', status: 422 });
  // After an error, the client loads the status to check whether it was changed nevertheless. This request fails here
  // too.
  vi.spyOn(chatService, 'getOwnStatus').mockRejectedValue(new Error('No answer'));
  await clear();
  // The suggestion must remain after the error, because the user needs it for the next attempt.
  expect([runner.error, actions.statusSuggestion?.text]).toEqual(['Not now.', expect.stringContaining('At the fair')]);
  write.mockResolvedValue({ status: null } as never);
  await clear();
  // The successful attempt also removes the old error, and with the status gone there is nothing
  // left to suggest.
  expect([runner.error, runner.status, actions.statusSuggestion]).toEqual([null, 'Status cleared.', null]);
});
