import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { isReadingRoom } from '../../notifications/notificationState';
import type { Chat, Message } from '../../server/chatAdapters/records';
import type { Payload } from '../../server/chatAdapters/valueRules';
import { mentionsMe } from '../presence/mentionsMe';
import { loadNewMention } from '../rooms/refreshRoom';

type Id = string | number;

/**
 * The last message that mentioned the user, keyed by room ID. Such a message arrives on two push channels, but must
 * count only once.
 */
const lastMentions = new Map<Id, Id>();
atSessionEnd(() => lastMentions.clear());

/** Updates the unread mentions when a message mentions the user. Does nothing if the user is reading the chat. */
export const updateUnreadMentions =
  (chat: Chat, message: Message, payload: Payload): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const roomId = chat.teamId as number;
    const messageId = message.serverId ?? message.id;
    if (!mentionsMe(payload.body, state.auth.currentUserId) || isReadingRoom(state, chat.id)) return;
    if (lastMentions.get(roomId) === messageId) return;
    lastMentions.set(roomId, messageId);
    dispatch(loadNewMention(roomId, payload.body));
  };
