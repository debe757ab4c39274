import { z } from 'zod';
import { savedEntries } from '../../foundation/session/savedEntries';
import { atSessionEnd, selectAccountKey } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';
import { optionalText, text } from '../../server/apiSchemas/schemaParts';
import type { Chat } from '../../server/chatAdapters/records';

const LeftRoom = z.object({
  roomId: z.number(),
  name: text,
  body: text,
  /**
   * Copies of unfinished edits, only for the drafts view. `unfinishedEdits` restores the edits when the user joins the
   * room again.
   */
  corrections: optionalText,
  at: z.number(),
});
export type LeftRoom = z.infer<typeof LeftRoom>;

/**
 * Drafts of rooms that the user is no longer in, with the name of the room. Mentions in `body` look like
 * @[Ana](mention:7).
 */
export const leftRooms = savedEntries('leftRooms', LeftRoom);
export const leftRoomKey = (roomId: number) => `room ${roomId}`;

/**
 * Adds text to the draft of a room that the user is no longer in. Without text, only the name of the room is stored.
 */
export function addToLeftRoom(account: string, room: LeftRoom): void {
  const earlier = leftRooms.read(account, leftRoomKey(room.roomId));
  const body = [earlier?.body, room.body].filter((words) => words?.trim()).join('\n');
  leftRooms.keep(account, leftRoomKey(room.roomId), { ...earlier, ...room, body });
}

/**
 * Chats of rooms that the user is no longer in, keyed by chat ID. The drafts view shows unsent messages of these chats
 * under the name of the room.
 */
const goneChats = new Map<string, Pick<LeftRoom, 'roomId' | 'name'>>();
atSessionEnd(() => goneChats.clear());

export const recordLeftChat = ({ id, teamId, name }: Chat): unknown =>
  goneChats.set(id, { roomId: Number(teamId), name: name ?? '' });

/** True when the user is no longer in the chat's room. */
export const hasLeftChat = ({ chats }: RootState, chatId: string | null | undefined): chatId is string =>
  Boolean(chatId) && !chats.byId.has(chatId) && goneChats.has(chatId as string);

export function saveForLeftChat(state: RootState, chatId: string, body: string): void {
  const account = selectAccountKey(state);
  const room = goneChats.get(chatId);
  if (account && room) addToLeftRoom(account, { ...room, body, at: Date.now() });
}
