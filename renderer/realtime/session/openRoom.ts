import { isWithin } from '../../../common/isWithin';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { isDefaultPhoto } from '../../foundation/utils/isDefaultPhoto';
import { addUsers } from '../../people/addUpdatePeopleData';
import { photoUrl } from '../../server/chatAdapters/photoUrl';
import type { Person } from '../../server/chatAdapters/records';
import { isPayload, type Payload, trimmedText } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { isMissingOrForbidden } from '../../server/isMissingOrForbidden';
import { requireResponse } from '../../server/requireResponse';
import { PRESENCE_ROOM_CAP, selectOpenRoomId } from '../presence/presenceSubscriptions';
import { tarnisPusher } from '../pusher/tarnisPusher';
import { refreshRoom } from '../rooms/refreshRoom';
import { tarnisRealtimeSliceActions as slice } from '../state/tarnisRealtimeSlice';

type Id = string | number;

const SEED_AGAIN_AFTER_MS = 300_000;

/** When the members of each room were last loaded. */
const readReceiptSeedTimes = new Map<string, number>();

/**
 * Makes sure that the room's members are loaded again when the user next opens the room. Without `roomId`, does this
 * for all rooms.
 */
export function forgetReadReceiptSeed(roomId?: Id | null): void {
  if (roomId === undefined || roomId === null) readReceiptSeedTimes.clear();
  else readReceiptSeedTimes.delete(String(roomId));
}

const userOf = (member: Payload): Payload => (isPayload(member.user) ? member.user : {});

function nameOf(user: Payload, email: string): string {
  const parts = [user.first_name, user.last_name].map(trimmedText).filter(Boolean);
  return trimmedText(user.name) || trimmedText(user.full_name) || parts.join(' ') || email;
}

/** Returns the members whose names the page doesn't know yet. */
function unknownPeople({ peopleData }: RootState, members: readonly Payload[]): Record<string, Person> {
  const people: Record<string, Person> = {};
  for (const member of members) {
    const user = userOf(member);
    const id = Number(user.id ?? member.user_id);
    const known = peopleData.peopleById.get(id);
    const email = trimmedText(user.email);
    const name = nameOf(user, email);
    if (!Number.isFinite(id) || id <= 0 || known?.name || !name) continue;
    const photo = photoUrl(user.avatar_url, user.avatar_updated_at);
    people[id] = {
      ...known,
      id,
      name,
      email: email || null,
      photo,
      imageUrl: photo,
      hasDefaultImage: isDefaultPhoto(photo),
      type: 'E',
      mention: email || null,
    } as Person;
  }
  return people;
}

/**
 * Loads a room's members and the last message that each of them has read. Events report only later changes. Resolves to
 * false if the request has failed and must be repeated later.
 */
export const seedReadReceipts =
  (roomId: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { sessionId, currentUserId } = getState().auth;
    const seededAt = readReceiptSeedTimes.get(roomId) ?? Number.NEGATIVE_INFINITY;
    if (!sessionId || isWithin(SEED_AGAIN_AFTER_MS, seededAt)) return true;
    readReceiptSeedTimes.set(roomId, Date.now());
    const stillSignedIn = whileSignedIn(getState);
    try {
      const members = requireResponse(await chatService.listMembers(sessionId, roomId)) as readonly Payload[];
      if (!stillSignedIn()) return true;
      if (members.length === 0) {
        forgetReadReceiptSeed(roomId);
        return true;
      }
      const userIds = members.map((member) => (member.user_id ?? userOf(member).id) as Id);
      dispatch(slice.roomMembersReceived({ roomId, userIds: userIds.filter((id) => id != null) }));
      const people = unknownPeople(getState(), members);
      if (Object.keys(people).length > 0) dispatch(addUsers(people));
      const lastRead = members.flatMap(({ last_read_message_id: messageId }, index) => {
        const userId = userIds[index];
        const isOther = userId != null && String(userId) !== String(currentUserId);
        return isOther && messageId != null ? [[userId, messageId as Id] as const] : [];
      });
      dispatch(slice.readReceiptsReceived({ roomId, lastRead }));
      return true;
    } catch (failure) {
      if (stillSignedIn()) forgetReadReceiptSeed(roomId);
      log.error(`[openRoom seedReadReceipts] ${(failure as Error)?.message ?? failure}`);
      return isMissingOrForbidden(failure);
    }
  };

/**
 * Rooms that the user opened before their push channel was subscribed. They are loaded again after the subscription.
 */
const unheard = new Set<string>();
atSessionEnd(() => unheard.clear());

/**
 * Called when a room's push channel has been subscribed. If the user opened the room before that, changes may have been
 * missed, so the room is loaded again.
 */
export const refreshOpenedRoom =
  (room: Id): AppThunk =>
  (dispatch, getState) => {
    const roomId = String(room);
    const wasUnheard = unheard.delete(roomId);
    if (wasUnheard || selectOpenRoomId(getState()) === roomId) dispatch(refreshRoom(roomId));
  };

/**
 * If there are too many presence channels, leaves those of the rooms that were opened longest ago. The page still
 * receives the messages of these rooms.
 */
const leaveOldRooms =
  (roomId: string, cap: number): AppThunk =>
  (dispatch, getState) => {
    const openRoom = selectOpenRoomId(getState());
    const others = getState().tarnisRealtime.subscribedRooms.ids.filter((id) => id !== roomId);
    const excess = Math.max(others.length + 1 - cap, 0);
    for (const left of others.filter((id) => id !== openRoom).slice(0, excess)) {
      tarnisPusher.unsubscribePresence(left);
      dispatch(slice.untrackRoomSub({ roomId: left }));
    }
  };

export const openRoom =
  (room?: Id | null): AppThunk =>
  (dispatch, getState) => {
    if (!room) return;
    const roomId = String(room);
    if (!tarnisPusher.subscribeRoom(roomId)?.subscribed) unheard.add(roomId);
    tarnisPusher.subscribePresence(roomId);
    const cap = getState().tarnisRealtime.subscribedRooms.cap || PRESENCE_ROOM_CAP;
    dispatch(leaveOldRooms(roomId, cap));
    dispatch(slice.trackRoomSub({ roomId, cap }));
    dispatch(seedReadReceipts(roomId));
    // The page may have missed changes of this room, for example a new name, so the room is loaded again.
    if (findChatByRoomId(getState(), roomId)?.isDirty) dispatch(refreshRoom(roomId));
  };

export const closeRoom =
  (roomId?: Id | null): AppThunk =>
  (dispatch) => {
    if (!roomId) return;
    tarnisPusher.unsubscribeRoom(roomId);
    dispatch(slice.untrackRoomSub({ roomId }));
  };
