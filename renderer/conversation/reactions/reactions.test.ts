// @vitest-environment jsdom

import { beforeEach, expect, it, vi } from 'vitest';
import { DAY_MS } from '../../../common/durations';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { Conf } from '../../foundation/config/Conf';
import { store } from '../../foundation/store/store';
import type { Reaction } from '../../server/chatAdapters/records';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { addMessages, updateMessage } from '../store/messageUpdates';
import { addReactionAsyncTarnis, removeReactionAsyncTarnis } from './messageReactions';
import { rankReactions, recordReactionUsage } from './reactionUsage';
import { ALL_REACTIONS, reactorRows } from './reactorRows';

const { dispatch, getState } = store;

/**
 * The IDs after the key become `user_ids` in the order given, so `reaction('C', 9, 7)` also fixes
 * the order of the people that `toEqual` compares.
 */
const reaction = (key: string, ...user_ids: number[]): Reaction => ({ key, user_ids });
const reactions = () => getState().messages.byId.get('m1')?.reactions;

/**
 * Signs in user 7 and stores one chat with the message `m1`. The order of `reactionsConfig`, A, B,
 * C, is the company's order that the placement cases below rely on.
 */
function hold(given: Reaction[], reactionLimitPerUser = false): void {
  const conf = new Conf();
  conf.merge({ reactionsConfig: ['A', 'B', 'C'].map((key) => ({ key, label: key })), reactionLimitPerUser });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true, conf }));
  dispatch(addChats({ G5: aChat({ messageIds: ['m1'] }) }));
  dispatch(addMessages({ m1: aMessage({ id: 'm1', serverId: 1, reactions: given }) }));
}

const react = (key: string) =>
  dispatch(addReactionAsyncTarnis({ messageId: 'm1', userId: 7, reaction: key, roomId: 5 }));

beforeEach(() => {
  // This doesn't empty the `known` map in reactionUsage.ts, which lives as long as the module. The
  // tests of usage therefore each have a user ID of their own, 31 and 32.
  localStorage.clear();
  dispatch({ type: 'navigation/resetStates' });
});

// User 7 hasn't given the key in any of these cases. A goes before C because the configuration
// lists it first. In the second case A already stands after C and keeps that place. Z isn't
// configured, so it goes to the end.
it.each([
  ['before the reaction that follows it in the company’s order', [reaction('C', 9)], 'A', ['A', 'C']],
  ['in its old position, if others have given it too', [reaction('C', 9), reaction('A', 9)], 'A', ['C', 'A']],
  ['last, if the company’s order doesn’t contain it', [reaction('C', 9)], 'Z', ['C', 'Z']],
])('shows a new reaction before the server has responded, and places it %s', async (_place, given, key, order) => {
  hold(given);
  vi.spyOn(chatService, 'addReaction').mockResolvedValue(undefined);
  // Not awaited yet, so the next expectation sees the store while the request is still pending.
  const sending = react(key);
  expect(reactions()?.map((each) => each.key)).toEqual(order);
  await sending;
  expect(reactions()?.find((each) => each.key === key)?.user_ids).toContain(7);
});

it("restores the user's earlier reaction when the server rejects the new one", async () => {
  hold([reaction('A', 7), reaction('C', 9, 7)], true);
  vi.spyOn(chatService, 'addReaction').mockRejectedValue({ error: { code: 'forbidden' }, status: 403 });
  const sending = react('B');
  // With the limit of one reaction per user, B displaces A at once. The emptied entry for A is
  // still in the list at this point. If it had been dropped, this would be undefined and not an
  // empty array.
  expect(reactions()?.find(({ key }) => key === 'A')?.user_ids).toEqual([]);
  await sending;
  // The order counts here too: C must again hold 9 before 7, and B must leave no empty entry
  // behind.
  expect(reactions()).toEqual([reaction('A', 7), reaction('C', 9, 7)]);
});

it("keeps the new reactions of other people when the server refuses to remove the user's reaction", async () => {
  hold([reaction('A', 7)]);
  vi.spyOn(chatService, 'removeReaction').mockImplementation(async () => {
    // Simulates an update that arrives during the request and still contains the user's A. The
    // next line requires that A stays hidden while its removal is pending.
    dispatch(updateMessage({ id: 'm1', reactions: [reaction('B', 9), reaction('A', 7)] }));
    expect(reactions()).toEqual([reaction('B', 9)]);
    throw { error: { code: 'forbidden' }, status: 403 };
  });
  await dispatch(removeReactionAsyncTarnis({ messageId: 'm1', userId: 7, reaction: 'A', roomId: 5 }));
  // A comes after B. `undoReactionChange` gives the same order when the current list has no entry
  // for A, because it then appends one.
  expect(reactions()).toEqual([reaction('B', 9), reaction('A', 7)]);
});

it('offers the most used reactions first, with more weight on recent uses', () => {
  const now = 100 * DAY_MS;
  // Two half-lives of 14 days have passed since these uses, so C scores 10 × 0.25 = 2.5. B scores
  // 3 × 1 = 3 and wins despite fewer uses. A and D score 0 and keep their original order, and the
  // limit of 3 cuts off D.
  for (let use = 0; use < 10; use += 1) recordReactionUsage(31, 'C', now - 28 * DAY_MS);
  for (let use = 0; use < 3; use += 1) recordReactionUsage(31, 'B', now);
  expect(rankReactions(31, ['A', 'B', 'C', 'D'], 3, now)).toEqual(['B', 'C', 'A']);
  expect(rankReactions(null, ['A', 'B', 'C', 'D'], 3, now)).toEqual(['A', 'B', 'C']);
});

it('remembers only the 40 most recently chosen reactions', () => {
  // Must be stored before the first use by user 32, because storage is read once per user and then
  // kept in memory. A is dropped on reading, since its `n` isn't a number.
  localStorage.setItem('reactionUsage:32', '{"A":{"n":"x"},"B":{"n":2,"at":1}}');
  // Records 40 different reactions, at times 10 to 49. Together with B that makes 41, so the last
  // call drops the entry with the oldest time, which is B at 1.
  for (let at = 10; at < 50; at += 1) recordReactionUsage(32, `r${at}`, at);
  const kept = Object.keys(JSON.parse(localStorage.getItem('reactionUsage:32') ?? '{}'));
  expect(kept).toHaveLength(40);
  expect(kept).not.toContain('B');
});

it('lists each person who has reacted to a message only once, beginning with the user', () => {
  const given = [
    { key: 'A', label: 'A', iconUrl: null, userIds: [8, 9] },
    { key: 'B', label: 'B', iconUrl: null, userIds: [9, 7] },
  ];
  // The ID is passed as a string here and as a number below, since `reactorRows` compares IDs as
  // strings. The rows arise in the order 8, 9, 7, and sorting then moves only 7 to the front.
  const rows = reactorRows(given, ALL_REACTIONS, '7');
  expect(rows.map(({ id, reactions: own }) => [id, own.map(({ key }) => key).join('')])).toEqual([
    [7, 'B'],
    [8, 'A'],
    [9, 'AB'],
  ]);
  // User 7 has given only B, so the tab for A has no row for them.
  expect(reactorRows(given, 'A', 7).map(({ id }) => id)).toEqual([8, 9]);
});
