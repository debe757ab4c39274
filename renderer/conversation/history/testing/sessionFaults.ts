import { unreadMessages } from '../../../../tenant/chat/rooms';
import type { Membership, Message, Room } from '../../../../tenant/company/records';
import { findChatByRoomId } from '../../../chats/store/findChatByRoomId';
import { serverIdOfKey } from '../../../chats/store/messageKeys';
import { store } from '../../../foundation/store/store';
import type { Reaction } from '../../../server/chatAdapters/records';
import { joinedKeys } from '../loadPageIntoChat';
import type { SessionPage } from './SessionPage';

const { getState } = store;

/** Number of messages in a page. */
const PAGE = 50;

/** Milliseconds within which the app must know of a new message, from a push event or a request. */
const HEARD_AFTER_MS = 3000;

/** Returns the messages that are unread for Ann, the user of this test, according to the server. */
const unreadOf = (room: Room) =>
  unreadMessages(room, [...room.members.values()].find(({ person }) => person.name === 'Ann') as Membership);

/** Returns reactions as text, so that those of the app and of the server can be compared. */
const reactionsOf = (reactions: Iterable<readonly [string, readonly number[]]>) =>
  [...reactions]
    .map(([emoji, people]) => `${emoji}${people.toSorted().join('+')}`)
    .sort()
    .join(' ');

const pairs = (reactions: readonly Reaction[]) => reactions.map(({ key, user_ids }) => [key, user_ids] as const);

/** Compares a room in the app with the same room on the server, and returns the differences. */
export function roomFaults(room: Room, isOpen: boolean): string[] {
  const chat = findChatByRoomId(getState(), room.id);
  if (!chat) return [`no chat of room ${room.id}`];
  const messages = room.messages.filter(({ threadOnly }) => !threadOnly);
  const last = messages.at(-1);
  const faults: string[] = [];
  const check = (name: string, here: unknown, there: unknown) => {
    if (here !== there) faults.push(`${room.name ?? 'direct'}: ${name} is ${here}, on the server ${there}`);
  };
  check('unread', chat.unreadCount, unreadOf(room).length);
  check('the last message', Number(chat.lastMsgId?.split('_')[2]), last?.id);
  check('the preview', chat.lastMsgPreview, last?.text);
  // A chat that isn't open may be outdated, because it is loaded again when the user opens it.
  if (!isOpen && chat.isDirty) return faults;
  // Messages that could not be sent exist only in the app, so they are not compared.
  const loaded = joinedKeys(getState(), chat).map((key) => getState().messages.byId.get(key));
  const shown = loaded.filter((message) => !message?.isSendFailed);
  const from = messages.findIndex(({ id }) => id === shown[0]?.serverId);
  const there = messages.slice(from, from + shown.length);
  const mine = shown.map((each) => `${each?.serverId} ${each?.message} ${reactionsOf(pairs(each?.reactions ?? []))}`);
  const theirs = there.map((each) => `${each.id} ${each.text} ${reactionsOf(each.reactions)}`);
  const wrong = theirs.findIndex((line, index) => line !== mine[index]);
  check(`message ${wrong} of ${shown.length}`, mine[wrong], theirs[wrong]);
  check('the count of messages', shown.length, there.length);
  check('dirty', chat.isDirty, false);
  if (!chat.isTopScroll) check('the first message', shown[0]?.serverId, messages[0]?.id);
  if (!chat.isBottomScroll) check('the newest message', shown.at(-1)?.serverId, last?.id);
  return faults;
}

/** Compares the open thread with the same thread on the server, and returns the first difference. */
export function threadFaults(rooms: readonly Room[]): string[] {
  const { panel } = getState().threads;
  const root = rooms.flatMap(({ messages }) => messages).find(({ id }) => id === panel?.rootServerId);
  if (!panel || panel.status === 'failed') return [];
  if (!root) return [`thread: ${panel.rootServerId} is gone on the server`];
  const here = panel.replies.map((each) => `${each.serverId} ${each.message} ${reactionsOf(pairs(each.reactions))}`);
  const there = root.replies.map((each) => `${each.id} ${each.text} ${reactionsOf(each.reactions)}`);
  const wrong = there.findIndex((line, index) => line !== here[index]);
  if (wrong >= 0) return [`thread: reply ${wrong} is ${here[wrong]}, on the server ${there[wrong]}`];
  return here.length === there.length && panel.replyCount === there.length
    ? []
    : [`thread: ${here.length} replies of ${panel.replyCount}, on the server ${there.length}`];
}

/**
 * Finds a message that the user has never seen in a room that the app is marking as read. `shownId` is the ID of the
 * newest message that the user has seen there.
 */
export function unseenFaults(room: Room, shownId: number): string[] {
  const last = serverIdOfKey(findChatByRoomId(getState(), room.id)?.lastMsgId) ?? 0;
  const isHeard = ({ id, createdAt }: Message) => id <= last || createdAt < Date.now() - HEARD_AFTER_MS;
  const unseen = unreadOf(room).find((message) => message.id > shownId && isHeard(message));
  return unseen ? [`${room.name ?? 'direct'} was marked read without its message ${unseen.id}`] : [];
}

/** Finds sent texts that the server has in the open room, but that the app no longer shows. */
export function vanishedFaults({ openChat: chat, openRoom: room }: SessionPage, texts: readonly string[]): string[] {
  if (!chat || !room) return [];
  const loaded = chat.messageIds.map((key) => getState().messages.byId.get(key));
  const oldest = loaded.find((message) => message?.serverId)?.serverId ?? 0;
  // ID of the oldest message that must be loaded. Older ones are loaded when the user scrolls up.
  const from = chat.isTopScroll ? Math.min(oldest, room.messages.at(-PAGE)?.id ?? 0) : 0;
  const isOnServer = (text: string) => room.messages.some((message) => message.id >= from && message.text === text);
  const isShown = (text: string) => loaded.some((message) => message?.message === text);
  return texts
    .filter((text) => isOnServer(text) && !isShown(text))
    .map((text) => `${text} has vanished from ${chat.id}`);
}
