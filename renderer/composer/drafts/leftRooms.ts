import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';
import { atSessionEnd, selectAccountKey } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';
import { optionalText, text } from '../../server/apiSchemas/schemaParts';
import type { Chat } from '../../server/chatAdapters/records';

const LeftRoom = z.object({
  roomId: z.number(),
  name: text,
  body: text,
  /** Of messages there. Their editors have them again once the person is back: no box is given them. */
  corrections: optionalText,
  at: z.number(),
});
export type LeftRoom = z.infer<typeof LeftRoom>;

/**
 * Rooms that the person is no longer in, where something was being written: the room's name, and what stood in its own box,
 * in mention markup.
 */
export const leftRooms = keptEntries('leftRooms', LeftRoom);
export const placeOfRoom = (roomId: number) => `room ${roomId}`;

/** Adds words to what was being written in a room that was left; none keep no more than its name. */
export function addToLeftRoom(account: string, room: LeftRoom): void {
  const earlier = leftRooms.read(account, placeOfRoom(room.roomId));
  const body = [earlier?.body, room.body].filter((words) => words?.trim()).join('\n');
  leftRooms.keep(account, placeOfRoom(room.roomId), { ...earlier, ...room, body });
}

/** The chats that have gone in this session: what was under way there may come back later. */
const goneChats = new Map<string, Pick<LeftRoom, 'roomId' | 'name'>>();
atSessionEnd(() => goneChats.clear());

export const noteGoneChat = ({ id, teamId, name }: Chat): unknown =>
  goneChats.set(id, { roomId: Number(teamId), name: name ?? '' });

/** The person is no longer in the room of the chat. */
export const isGoneChat = ({ chats }: RootState, chatId: string | null | undefined): chatId is string =>
  Boolean(chatId) && !chats.byId.has(chatId) && goneChats.has(chatId as string);

export function keepForGoneChat(state: RootState, chatId: string, body: string): void {
  const account = selectAccountKey(state);
  const room = goneChats.get(chatId);
  if (account && room) addToLeftRoom(account, { ...room, body, at: Date.now() });
}
