import { createSelector } from '@reduxjs/toolkit';
import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import { RECENT_CHATS } from '../../../common/recentChats';
import { selectRecordBlockReason } from '../../aiNotepad/selectors/captureSelectors';
import { selectChatRights } from '../../chats/panel/chatRights';
import { decodeBasicEntities } from '../../foundation/messageText/htmlEntities';
import { platform } from '../../foundation/platform/platform';
import type { RootState } from '../../foundation/store/store';
import { railButtonsShown } from '../rail/railSlots';

const selectRecentChatsDigest = createSelector(
  [
    ({ chats }: RootState) => chats.byId,
    ({ teamData }: RootState) => teamData.teamById,
    ({ peopleData }: RootState) => peopleData.peopleById,
  ],
  (byId, teamById, peopleById) => {
    // A single loop without sorting, because this runs for every new message, over thousands of chats.
    const recent: Array<{ id: string; name: string; at: number }> = [];
    for (const { id, isShowChat, lastMsgCreatedAt: at, isGroupChat, teamId, userId, name } of byId.rows()) {
      if (isShowChat === false || !(at > (recent[RECENT_CHATS - 1]?.at ?? 0))) continue;
      const known = isGroupChat ? teamById.get(teamId) : peopleById.get(userId);
      const shown = decodeBasicEntities(known?.name || name).trim();
      if (!shown) continue;
      const place = recent.findIndex((other) => other.at < at);
      recent.splice(place < 0 ? recent.length : place, 0, { id, name: shown, at });
      recent.length = Math.min(recent.length, RECENT_CHATS);
    }
    return recent.map(({ id, name }) => ({ id, name }));
  },
);

/** Returns a string, so that `useSelector` can compare it and re-render only after a change. */
function selectMenuState(state: RootState): string {
  const apps = new Set(railButtonsShown(state).map(({ key }) => key));
  return JSON.stringify({
    newMessage: apps.has('chat') && selectChatRights(state).canStartChats,
    askAi: apps.has('ask_ai'),
    newNote: apps.has('ai_notepad'),
    recordMeeting: apps.has('ai_notepad') && selectRecordBlockReason(state, true) === null,
    recentChats: selectRecentChatsDigest(state),
  });
}

/** Tells the host which actions and recent chats to offer in the dock and tray menus. */
export function useDockMenuState(): void {
  const menuState = useSelector(selectMenuState);
  useEffect(() => {
    platform.ipc.send('dock:menu-state', JSON.parse(menuState));
  }, [menuState]);
}
