/*
 * Checks which chat a keyboard-style move leads to, and how the visit history changes on the way.
 * A history is built by replaying visits, combined with a list of five chats, and passed to
 * `moveTarget`. Moves through the history must pass the returned history on to the next move,
 * because nothing here is mutated.
 */
import { expect, it } from 'vitest';
import { type ChatMove, moveTarget, type VisitHistory, visitHistory } from './chatListMoves';

const listIds = ['A', 'B', 'C', 'D', 'E'];
const visit = (...ids: string[]) => ids.reduce<VisitHistory>(visitHistory, { ids: [], at: -1 });
/**
 * By default C is in the list but not drawn, like a chat in a collapsed section. Strings such as
 * 'ABDE' stand for one chat per letter.
 */
const from = (selectedId: string, { history = visit(), unread = '', drawn = 'ABDE' } = {}) => ({
  selectedId,
  history,
  listIds,
  drawnIds: () => [...drawn],
  isUnread: (id: string) => unread.includes(id),
});
const target = (move: ChatMove, place: ReturnType<typeof from>) => moveTarget(move, place).chatId;

it('goes back and forward through the chats that were opened before', () => {
  const start = from('C', { history: visit('A', 'B', 'C') });
  const once = moveTarget('back', start);
  expect(once.chatId).toBe('B');
  const twice = moveTarget('back', { ...start, history: once.history });
  expect([twice.chatId, target('forward', { ...start, history: twice.history })]).toEqual(['A', 'B']);

  // The user is back at A, index 0 of A, B, C, so opening D cuts off B and C.
  const onward = visitHistory(twice.history, 'D');
  expect(onward).toEqual({ ids: ['A', 'D'], at: 1 });
  expect(target('forward', { ...start, history: onward })).toBeUndefined();
  expect(visitHistory(onward, 'D')).toBe(onward);
});

it('going back skips chats that are no longer in the list, and the history keeps only the last 50 chats', () => {
  expect(target('back', from('C', { history: visit('A', 'gone', 'C') }))).toBe('A');
  expect(target('back', from('C', { history: visit('gone', 'C') }))).toBeUndefined();
  // Of the visits '0' to '59', the last 50 remain, so the first is '10'.
  const long = visit(...Array.from({ length: 60 }, (_, id) => String(id)));
  expect([long.ids.length, long.ids[0], long.at]).toEqual([50, '10', 49]);
});

it.each<[ChatMove, selected: string, expected: string | undefined]>([
  ['next', 'B', 'D'],
  ['previous', 'D', 'B'],
  ['next', 'E', undefined],
  ['previous', 'A', undefined],
  ['next', '', 'A'],
  ['previous', 'C', 'E'],
])('the command "%s" in chat %j opens chat %j', (move, selected, expected) => {
  expect(target(move, from(selected))).toBe(expected);
});

// The search covers C although it isn't drawn, and wraps around: going up from B passes A and E
// before it reaches D. The selected chat itself is never a result.
it.each<[ChatMove, selected: string, unread: string, expected: string | undefined]>([
  ['nextUnread', 'B', 'AC', 'C'],
  ['nextUnread', 'D', 'AC', 'A'],
  ['previousUnread', 'B', 'CD', 'D'],
  ['previousUnread', 'A', 'A', undefined],
  ['nextUnread', '', 'AD', 'A'],
  ['previousUnread', '', 'AD', 'D'],
])('the command "%s" in chat %j, with the unread chats %s, opens chat %j', (move, selected, unread, expected) => {
  expect(target(move, from(selected, { unread }))).toBe(expected);
});
