import { deleteTeamFromAllPlaces } from '../people/teams/leaveTeams';
import { isRoomClosed } from '../realtime/rooms/refreshRoom';
import { answered } from '../server/answered';
import { flag, type Payload } from '../server/chatAdapters/valueRules';
import { chatService } from '../server/chatService/chatService';
import type { Token } from '../server/chatService/serviceAnswers';
import type { ChannelChange } from './channelConfirmKinds';
import type { ChannelConfirm } from './channelsSlice';
import { changeRoom } from './takeKnownRoom';

/** True when the channel already has the requested change. */
const isMade: Record<ChannelChange, (room: Payload) => boolean> = {
  archive: ({ archived }) => flag(archived),
  make_private: ({ is_public: isPublic }) => !flag(isPublic),
  make_public: ({ is_public: isPublic }) => flag(isPublic),
  // After leaving a public channel, it can still be loaded.
  leave: ({ joined }) => joined === false,
  delete: () => false,
};

/**
 * Called when the response to a change was lost. If the server has made the change, returns the action that applies it
 * here, otherwise null.
 */
export async function findChannelChange(token: Token, { kind, chatId, roomId }: ChannelConfirm) {
  const isLeaving = kind === 'leave' || kind === 'delete';
  try {
    let isThere = false;
    const taken = await changeRoom(async () => {
      const room = answered(await chatService.getRoom(token, roomId));
      isThere = isMade[kind](room);
      return { room };
    });
    if (!isThere) return null;
    return isLeaving ? deleteTeamFromAllPlaces(chatId, roomId) : taken;
  } catch (failure) {
    return isLeaving && isRoomClosed(failure) ? deleteTeamFromAllPlaces(chatId, roomId) : null;
  }
}
