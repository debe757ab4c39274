/*
 * Collects what the header shows about the selected chat from the store and builds the operations
 * for its buttons. A group or channel brings its team, and a direct chat brings the other person's
 * record and status. When no chat is selected, nothing is drawn.
 */
import { useMemo } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { shownPersonOf } from '../../../chats/store/directChatPerson';
import { serviceAccountKindOf } from '../../../chats/store/serviceAccountKindOf';
import { withErrorHandler } from '../../../foundation/controls/withErrorHandler';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { selectUserStatus } from '../../../people/status/statusSelectors';
import { selectRealtimeUnavailable } from '../../../realtime/state/tarnisRealtimeSelectors';
import { ChatHeader } from './ChatHeader';
import { chatHeaderOperations } from './chatHeaderOperations';

function mapState(state: RootState) {
  const chat = state.chats.byId.get(state.navigation.selectedChatId);
  // A chat with oneself has no other person, so no status is looked up for it.
  const isWithPerson = chat !== undefined && !chat.isGroupChat && !chat.isNoteToSelf;
  return {
    chat,
    teamObj: chat?.isGroupChat ? state.teamData.teamById.get(chat.teamId) : undefined,
    personRecord: chat?.isGroupChat ? undefined : state.peopleData.peopleById.get(chat?.userId),
    peerStatus: isWithPerson ? selectUserStatus(state, chat.userId) : null,
    isPresenceLive: state.navigation.isOnline && !selectRealtimeUnavailable(state),
    hidePresence: Boolean(chat?.isNoteToSelf || serviceAccountKindOf(chat, state.messages.byId)),
  };
}

export const ChatHeaderContainer = withErrorHandler(function HeaderOfSelectedChat() {
  const dispatch = useDispatch<AppDispatch>();
  const { chat, personRecord, ...state } = useSelector(mapState, shallowEqual);
  // The operations are kept between renders because `ConversationMenu` is memoized on them. A new
  // object each time would make it render again with the header.
  const operations = useMemo(() => chatHeaderOperations(dispatch), [dispatch]);
  // This return must stay below the hooks, because React needs the same hooks in each render, with
  // or without a chat.
  if (!chat) return null;
  return (
    <ChatHeader
      {...state}
      chat={chat}
      userObj={chat.isGroupChat ? null : shownPersonOf(chat, personRecord)}
      isPersonKnown={personRecord !== undefined && !chat.isNoteToSelf}
      operations={operations}
    />
  );
});
