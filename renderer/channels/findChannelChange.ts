import { deleteTeamFromAllPlaces } from '../people/teams/leaveTeams';
import { isRoomClosed } from '../realtime/rooms/refreshRoom';
import { flag, type Payload } from '../server/chatAdapters/valueRules';
import { chatService } from '../server/chatService/chatService';
import type { Token } from '../server/chatService/serviceAnswers';
import { requireResponse } from '../server/requireResponse';
import type { ChannelChange } from './channelConfirmKinds';
import type { ChannelConfirm } from './channelsSlice';
import { changeRoom } from './updateKnownRoom';

/** For each kind of change, returns true when the server's data shows that the change was made. */
const isMade: Record<ChannelChange, (room: Payload) => boolean> = {
  archive: ({ archived }) => flag(archived),
  make_private: ({ is_public: isPublic }) => !flag(isPublic),
  make_public: ({ is_public: isPublic }) => flag(isPublic),
  // Users can still load a public channel after they have left it, so only `joined` shows whether they are members.
  leave: ({ joined }) => joined === false,
  delete: () => false,
};

/**
 * After a lost response, asks the server whether the channel was changed. If so, returns the action that updates the
 * store, otherwise null.
 */
export async function findChannelChange(token: Token, { kind, chatId, roomId }: ChannelConfirm) {
  const isLeaving = kind === 'leave' || kind === 'delete';
  try {
    let isThere = false;
    const taken = await changeRoom(async () => {
      const room = requireResponse(await chatService.getRoom(token, roomId));
      isThere = isMade[kind](room);
      return { room };
    });
    if (!isThere) return null;
    return isLeaving ? deleteTeamFromAllPlaces(chatId, roomId) : taken;
  } catch (failure) {
    return isLeaving && isRoomClosed(failure) ? deleteTeamFromAllPlaces(chatId, roomId) : null;
  }
}
