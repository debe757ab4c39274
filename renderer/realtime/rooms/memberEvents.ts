/*
 * Applies membership events to the chats. Both handlers need a room ID and a user ID, and both
 * forget the room's read receipt seed, whichever member is affected. Other members' changes are
 * only announced to other features. The user's own removal is handled like a deleted room, and a
 * change of the user's own role updates the chat at once and then loads the exact rights.
 */
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';
import { flag, isPayload, oneOf, type Payload } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { announce } from '../featureHooks';
import { forgetReadReceiptSeed } from '../session/openRoom';
import { eventRoomId, eventUserId } from './eventIds';
import { refreshRoom } from './refreshRoom';
import { roomDeleted } from './roomEvents';

type Id = string | number;
type MemberHandler = (payload: Payload) => AppThunk;

/**
 * Compares as text, because an event may send the ID as a number or as a string: 7 and '7' are the
 * same user.
 */
const isSelf = ({ auth }: RootState, userId: Id) => String(userId) === String(auth.currentUserId);

export const memberRemoved: MemberHandler = (payload) => (dispatch, getState) => {
  const roomId = eventRoomId(payload);
  const userId = eventUserId(payload);
  if (!roomId || !userId) return;
  forgetReadReceiptSeed(roomId);
  if (isSelf(getState(), userId)) dispatch(roomDeleted({ roomId }));
  else dispatch(announce('memberRemoved', { roomId, userId }));
};

function rightsOf({ is_room_admin: isRoomAdmin, is_team_admin: isTeamAdmin, capabilities }: Payload): Partial<Chat> {
  const admin = { isRoomAdmin: flag(isRoomAdmin), isTeamAdmin: flag(isTeamAdmin) };
  // If the response has no `capabilities`, only the admin rights are updated.
  if (!isPayload(capabilities)) return admin;
  return {
    ...admin,
    canSendIM: flag(capabilities.can_send_im),
    canSendImportantMsg: flag(capabilities.can_send_important_msg),
    canAddMembers: flag(capabilities.can_add_members),
    canSeeMembers: flag(capabilities.can_see_members),
  };
}

const loadOwnRights =
  (chatId: string, roomId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { sessionId } = getState().auth;
    if (!sessionId) return;
    // Created before the request, so that an answer that arrives after the sign-in has ended is
    // dropped.
    const stillSignedIn = whileSignedIn(getState);
    try {
      const permissions = await chatService.getRoomPermissions(sessionId, roomId);
      if (permissions && stillSignedIn()) dispatch(updateChat({ id: chatId, ...rightsOf(permissions) }));
    } catch (failure) {
      // A failure is only logged. The chat then keeps the admin rights that were derived from the
      // event's role.
      log.warn('[tarnisRealtime/memberRoleChanged] permissions refetch failed', failure);
    }
  };

export const memberRoleChanged: MemberHandler = (payload) => (dispatch, getState) => {
  const roomId = eventRoomId(payload);
  const userId = eventUserId(payload);
  if (!roomId || !userId) return;
  forgetReadReceiptSeed(roomId);
  // This check comes after the seed is forgotten, so a role other than these two still clears the
  // seed but changes nothing else.
  const role = oneOf(['admin', 'member'], payload.role);
  if (!role) return;
  dispatch(announce('memberRoleChanged', { roomId, userId, role }));
  const chat = findChatByRoomId(getState(), roomId);
  if (!chat || !isSelf(getState(), userId)) return;
  const isAdmin = role === 'admin';
  // Shows the new role without waiting for the server: 'member' sets both flags to false. The
  // answer to `loadOwnRights` later overwrites them, since the role alone doesn't tell room and
  // team admins apart.
  dispatch(updateChat({ id: chat.id, isRoomAdmin: isAdmin, isTeamAdmin: isAdmin }));
  dispatch(loadOwnRights(chat.id, roomId));
  // Some rights of an admin, such as archiving, are part of the room's data, so the room is loaded again.
  dispatch(refreshRoom(roomId));
};
