import { createSelector } from '@reduxjs/toolkit';
import { isScheduledPanelVisible } from '../../composer/scheduled/scheduledSelectors';
import { isPinsPanelVisible } from '../../conversation/pins/pinsSlice';
import { positiveIdOrNull } from '../../foundation/messageText/channelMentions';
import type { RootState } from '../../foundation/store/store';
import { selectAskAiDockAvailable } from '../../navigation/askAiDockSelectors';
import { isAppOverChats } from '../../navigation/isAppOverChats';
import { isOnShiftPanelVisible } from '../../people/onShift/onShiftSelectors';
import { isThreadPanelVisible } from '../../threads/threadsSelectors';
import type { AskAiDockContext } from './askAiDockSlice';

export const selectAskAiSummariesOffered = (state: RootState): boolean =>
  selectAskAiDockAvailable(state) && state.askAi.summariesEnabled;
export const selectAskAiUnreadDigestOffered = (state: RootState): boolean =>
  selectAskAiSummariesOffered(state) && state.askAi.unreadDigestEnabled;
export const selectAskAiSmartRepliesOffered = (state: RootState): boolean =>
  selectAskAiDockAvailable(state) && state.askAi.smartRepliesEnabled;

export const selectAskAiDockOpen = (state: RootState): boolean =>
  state.navigation.showAskAiDock && selectAskAiDockAvailable(state);

export const isSidePanelVisible = (state: RootState): boolean =>
  isThreadPanelVisible(state) ||
  isPinsPanelVisible(state) ||
  isOnShiftPanelVisible(state) ||
  isScheduledPanelVisible(state);

/**
 * True when the assistant's panel is visible. An open panel can be covered by another panel or view, such as the
 * calendar.
 */
export function selectAskAiDockShown(state: RootState): boolean {
  const { navigation } = state;
  const isCovered = navigation.showTeamInfoPanel || isAppOverChats(state);
  return selectAskAiDockOpen(state) && !isCovered && (navigation.askAiDockOnTop || !isSidePanelVisible(state));
}

function selectRoomId({ chatViews, channels, chats, navigation }: RootState): number | null {
  if (chatViews.open || channels.browse.open) return null;
  return positiveIdOrNull(chats.byId.get(navigation.selectedChatId)?.teamId);
}

function selectOpenThreadRootId({ threads: { panel }, navigation }: RootState): number | null {
  if (panel?.chatId !== navigation.selectedChatId || panel.status === 'failed') return null;
  return positiveIdOrNull(panel.root?.serverId) ?? positiveIdOrNull(panel.rootServerId);
}

/** Returns the chat or thread that the user is looking at, or the message that they have chosen to ask about. */
export const selectAskAiDockContext = createSelector(
  [selectRoomId, ({ askAiDock }: RootState) => askAiDock.picked, selectOpenThreadRootId],
  (roomId, picked, openThreadRootId): AskAiDockContext | null => {
    if (roomId === null) return null;
    if (picked?.roomId !== roomId) return { roomId, threadRootId: openThreadRootId, messageId: null };
    return { roomId, threadRootId: picked.threadRootId, messageId: picked.messageId };
  },
);

const isSamePlace = (one: AskAiDockContext, other: AskAiDockContext) =>
  one.roomId === other.roomId && one.threadRootId === other.threadRootId && one.messageId === other.messageId;

/**
 * Returns the chat, thread or message that the next question refers to. Null when the assistant's panel is hidden, or
 * after the user has removed the reference.
 */
export const selectAskAiDockEffectiveContext = createSelector(
  [selectAskAiDockShown, selectAskAiDockContext, ({ askAiDock }: RootState) => askAiDock.cleared],
  (isShown, context, cleared): AskAiDockContext | null =>
    isShown && context && !(cleared && isSamePlace(cleared, context)) ? context : null,
);

/** Returns the author of the message that the next question refers to. Null when it refers to no message. */
export function selectAskAiDockAuthorName(state: RootState): string | null {
  const { picked } = state.askAiDock;
  const isAboutPicked = picked !== null && selectAskAiDockEffectiveContext(state)?.messageId === picked.messageId;
  return isAboutPicked ? picked.authorName : null;
}
