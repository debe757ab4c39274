/*
 * Connects the chat panel to the store: it picks the selected chat with the data needed to judge
 * posting rights, and binds the operations to `dispatch`. Nothing is drawn while no chat is
 * selected.
 */
import { useMemo } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { selectCurrentUserId } from '../../auth/authSelectors';
import { openConvertToChannel, restoreChannelAsync } from '../../channels/changeChannel';
import { selectCanCreateChannels, selectGroupMemberLimit } from '../../channels/channelsSelectors';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { refreshChatHistory } from '../history/loadHistory';
import { unreadImportantMessagesActions } from '../reading/unreadImportantMessagesActions';
import { ChatPanel } from './ChatPanel';

/**
 * Builds a new object on each call, so the selector needs `shallowEqual`. A field that got a new
 * object or array each time would defeat that and redraw the panel on every store change.
 */
function mapState(state: RootState) {
  const chat = state.chats.byId.get(state.navigation.selectedChatId);
  return {
    chat,
    team: chat?.isGroupChat ? state.teamData.teamById.get(chat.teamId) : null,
    person: state.peopleData.peopleById.get(selectCurrentUserId(state)),
    AllowPrivateChats: state.auth.conf.AllowPrivateChats,
    canCreateChannels: selectCanCreateChannels(state),
    groupMemberLimit: selectGroupMemberLimit(state),
  };
}

const operations = (dispatch: AppDispatch) => ({
  refreshChatHistory: () => void dispatch(refreshChatHistory()),
  initUnreadImportantMessagesModal: (roomId: number | null) =>
    void dispatch(unreadImportantMessagesActions.initUnreadImportantMessagesModal(roomId)),
  // Unlike its neighbours, this returns the result of `dispatch`, because the panel awaits it to
  // know when restoring has ended.
  restoreChannel: (roomId: number) => dispatch(restoreChannelAsync(roomId)),
  openConvertToChannel: (roomId: number | null) => void dispatch(openConvertToChannel({ roomId })),
});

export function ChatPanelContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const { chat, ...state } = useSelector(mapState, shallowEqual);
  // `useMemo` keeps the same functions from one render to the next.
  const bound = useMemo(() => operations(dispatch), [dispatch]);
  return chat && <ChatPanel {...state} {...bound} chat={chat} />;
}
