import type { RootState } from '../foundation/store/store';
import { canShowSidePanel } from '../navigation/canShowSidePanel';
import { selectIsRestricted } from '../people/selectIsRestricted';
import { selectRealtimeUnavailable } from '../realtime/state/tarnisRealtimeSelectors';
import { EMPTY_BOX, type ReplyBox, type ThreadPanel } from './threadsSlice';

export const selectThreadPanel = ({ threads }: RootState): ThreadPanel | null => threads.panel;

/** A panel that something covers stays open behind it. */
export const isThreadPanelVisible = (state: RootState): boolean =>
  state.threads.panel !== null && canShowSidePanel(state, state.threads.panel.chatId);

/** How much of the thread is shown; null when all of it is. */
export function olderRepliesCounts({ hasMore, replies, replyCount }: ThreadPanel) {
  if (!hasMore) return null;
  const shown = replies.filter(({ pending }) => !pending).length;
  return { shown, total: Math.max(replyCount, shown) };
}

export const selectReplyBox = ({ threads }: RootState, draftKey: string): ReplyBox =>
  threads.boxes[draftKey] ?? EMPTY_BOX;

export const replyDraftKey = ({ roomId, rootServerId }: Pick<ThreadPanel, 'roomId' | 'rootServerId'>): string =>
  `${roomId}:${rootServerId}`;

/** Whether the person may answer in the channel's threads. */
export function selectCanReply(state: RootState, chatId: string): boolean {
  const chat = state.chats.byId.get(chatId);
  return chat?.canReplyInThread === true && !chat.archived && !selectIsRestricted(state);
}

/** Nothing can be sent for the moment. */
export const selectIsReplyOff = (state: RootState): boolean =>
  !state.navigation.isOnline || state.common.serverDown || selectRealtimeUnavailable(state);
