import { readLatest, whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { loadUnreadsGroup } from './loadUnreadsGroup';
import { selectUnreadConversations, unreadsViewActions } from './unreadsViewSlice';

const AT_ONCE = 4;

const loadGroups = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  const conversations = selectUnreadConversations(getState());
  const groups = () => getState().unreadsView.groups;
  const unread = new Set(conversations.map(({ chatId }) => chatId));
  for (const chatId of Object.keys(groups())) {
    if (!unread.has(chatId)) dispatch(unreadsViewActions.groupForgotten(chatId));
  }
  // `work` runs several times in parallel. All runs share this iterator, so each conversation is loaded only once.
  const waiting = conversations.values();
  const work = async () => {
    for (const { chatId, unreadCount } of waiting) {
      if (!stillSignedIn()) return;
      const group = groups()[chatId];
      if (group?.readFor !== unreadCount || group.status === 'failed') await dispatch(loadUnreadsGroup(chatId));
    }
  };
  await Promise.all(Array.from({ length: AT_ONCE }, work));
};

/**
 * Updates the view of unread messages: loads missing or outdated messages, and removes those of read conversations.
 * Calls during a run are combined into one more run.
 */
export const refreshUnreadGroups = (): AppThunk<Promise<void>> => (dispatch, getState) =>
  readLatest('unread groups', getState, () => dispatch(loadGroups()));
