import type { LeftRoom } from '../../../composer/drafts/leftRooms';
import { selectCanPostIn } from '../../../conversation/panel/chatPosting';
import { composerNoticeFor } from '../../../conversation/panel/composerNoticeFor';
import { editorHtmlToMarkup, markupToEditorHtml } from '../../../foundation/messageText/editorHtml';
import type { RootState } from '../../../foundation/store/store';
import type { Chat } from '../../../server/chatAdapters/records';
import type { ThreadDrafts } from '../../../threads/threadDrafts';
import { chatDisplayName } from '../../store/chatDisplayName';
import { findChatByRoomId } from '../../store/findChatByRoomId';

/** A message that was begun and not sent. */
export interface DraftEntry {
  key: string;
  chatId: string;
  roomId: number;
  /** The thread that it answers in; 0 for what was written in a room that the person is no longer in. */
  rootServerId: number | null;
  isRoomLeft?: boolean;
  /** Nobody shows its box: the channel is archived, or others may write there now. */
  isClosed?: boolean;
  /** Why. */
  notice?: string;
  name: string;
  text: string;
  /** When it was last changed, where that is known. */
  at: number | null;
}

const editorPlainText = (html: string | null | undefined): string => (html ? editorHtmlToMarkup(html).text.trim() : '');

const draftText = ({ writtenPreview, draftPreview, messageBody }: Chat): string =>
  writtenPreview || draftPreview?.trim() || editorPlainText(messageBody);

const lastAt = ({ chats }: RootState, { chatId }: DraftEntry): number =>
  Number(chats.byId.get(chatId)?.lastMsgCreatedAt) || 0;

function entryOf(state: RootState, chat: Chat | undefined, text: string): DraftEntry | null {
  const roomId = Number(chat?.teamId);
  if (!chat || !roomId || !text) return null;
  return {
    key: chat.id,
    chatId: chat.id,
    roomId,
    rootServerId: null,
    isClosed: !selectCanPostIn(state, chat),
    notice: composerNoticeFor(chat)?.message,
    name: chatDisplayName(state, chat),
    text,
    at: null,
  };
}

/**
 * The drafts of the chats, also of those that the person has closed, the latest conversations first; then those of
 * threads and of rooms that were left.
 */
export function draftEntries(
  state: RootState,
  threadDrafts: ThreadDrafts,
  leftRooms: readonly LeftRoom[],
): DraftEntry[] {
  const ofChats = state.chats.byId
    .rows()
    .flatMap((chat) => entryOf(state, chat, draftText(chat)) ?? [])
    .sort((one, other) => lastAt(state, other) - lastAt(state, one));
  const ofLeftRooms = leftRooms.map((left) => {
    const isBack = findChatByRoomId(state, left.roomId) !== undefined;
    const body = [left.body, isBack ? '' : left.corrections].filter(Boolean).join('\n');
    return [`${left.roomId}:0`, { ...left, body }] as const;
  });
  const others = [...ofLeftRooms, ...Object.entries(threadDrafts)]
    .sort(([, one], [, other]) => other.at - one.at)
    .flatMap(([place, { body, at }]): DraftEntry[] => {
      const [roomId = 0, rootServerId = 0] = place.split(':').map(Number);
      const text = editorPlainText(markupToEditorHtml(body));
      const room = entryOf(state, findChatByRoomId(state, roomId), text);
      if (room && rootServerId) return [{ ...room, key: `thread:${place}`, rootServerId, isClosed: false, at }];
      // Nobody shows the box that would get the words of a room that was left.
      if (room?.isClosed) return [{ ...room, key: `left:${place}`, rootServerId, isClosed: false, at }];
      // The person is in the room again: it gives the words back when it is opened.
      if (room) return ofChats.some(({ key }) => key === room.key) ? [] : [{ ...room, at }];
      const name = leftRooms.find((left) => left.roomId === roomId)?.name;
      if (name === undefined || !text) return [];
      return [{ key: `left:${place}`, chatId: '', roomId, rootServerId, isRoomLeft: true, name, text, at }];
    });
  return [...ofChats, ...others];
}
