import type { RootState } from '../foundation/store/store';
import { canShowSidePanel } from '../navigation/canShowSidePanel';
import { selectIsRestricted } from '../people/selectIsRestricted';
import { selectRealtimeUnavailable } from '../realtime/state/tarnisRealtimeSelectors';
import { EMPTY_BOX, type ReplyBox, type ThreadPanel } from './threadsSlice';

export const selectThreadPanel = ({ threads }: RootState): ThreadPanel | null => threads.panel;

/**
 * True when a thread is open and no other view covers it. A covered thread stays open, and becomes visible again when
 * the other view closes.
 */
export const isThreadPanelVisible = (state: RootState): boolean =>
  state.threads.panel !== null && canShowSidePanel(state, state.threads.panel.chatId);

/** Returns the number of shown replies and of all replies. Null when all are shown. */
export function olderRepliesCounts({ hasMore, replies, replyCount }: ThreadPanel) {
  if (!hasMore) return null;
  const shown = replies.filter(({ pending }) => !pending).length;
  return { shown, total: Math.max(replyCount, shown) };
}

export const selectReplyBox = ({ threads }: RootState, draftKey: string): ReplyBox =>
  threads.boxes[draftKey] ?? EMPTY_BOX;

export const replyDraftKey = ({ roomId, rootServerId }: Pick<ThreadPanel, 'roomId' | 'rootServerId'>): string =>
  `${roomId}:${rootServerId}`;

/** True when the user may reply in the channel's threads. */
export function selectCanReply(state: RootState, chatId: string): boolean {
  const chat = state.chats.byId.get(chatId);
  return chat?.canReplyInThread === true && !chat.archived && !selectIsRestricted(state);
}

/** True while replies can't be sent, for example because the computer is offline. */
export const selectIsReplyOff = (state: RootState): boolean =>
  !state.navigation.isOnline || state.common.serverDown || selectRealtimeUnavailable(state);
