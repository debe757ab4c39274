import { readLatest, whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { loadUnreadsGroup } from './loadUnreadsGroup';
import { selectUnreadConversations, unreadsViewActions } from './unreadsViewSlice';

const AT_ONCE = 4;

const loadGroups = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  const groups = () => getState().unreadsView.groups;
  const unread = new Set(selectUnreadConversations(getState()).map(({ chatId }) => chatId));
  for (const chatId of Object.keys(groups())) {
    if (!unread.has(chatId)) dispatch(unreadsViewActions.groupForgotten(chatId));
  }
  const started = new Set<string>();
  // Starts at the top each time. All groups are missing again when the user has left the view and returns to it. Those
  // at the top would otherwise have to wait for the rest of the list.
  const findNext = () =>
    selectUnreadConversations(getState()).find(({ chatId, unreadCount }) => {
      const group = groups()[chatId];
      return group?.readFor !== unreadCount || (group.status === 'failed' && !started.has(chatId));
    });
  const running = new Set<Promise<void>>();
  while (stillSignedIn()) {
    for (let next = findNext(); next && running.size < AT_ONCE; next = findNext()) {
      started.add(next.chatId);
      const load = dispatch(loadUnreadsGroup(next.chatId)).finally(() => running.delete(load));
      running.add(load);
    }
    if (running.size === 0) return;
    await Promise.race(running);
  }
};

/**
 * Updates the view of unread messages: loads missing or outdated messages, and removes those of read conversations.
 * Calls during a run are combined into one more run.
 */
export const refreshUnreadGroups = (): AppThunk<Promise<void>> => (dispatch, getState) =>
  readLatest('unread groups', getState, () => dispatch(loadGroups()));
