import type { LeftRoom } from '../../../composer/drafts/leftRooms';
import { selectCanPostIn } from '../../../conversation/panel/chatPosting';
import { composerNoticeFor } from '../../../conversation/panel/composerNoticeFor';
import { editorHtmlToMarkup, markupToEditorHtml } from '../../../foundation/messageText/editorHtml';
import type { RootState } from '../../../foundation/store/store';
import type { Chat } from '../../../server/chatAdapters/records';
import type { ThreadDrafts } from '../../../threads/threadDrafts';
import { chatDisplayName } from '../../store/chatDisplayName';
import { findChatByRoomId } from '../../store/findChatByRoomId';

export interface DraftEntry {
  key: string;
  chatId: string;
  roomId: number;
  /**
   * ID of the thread's first message. Null for the draft of a chat, and 0 for a draft from a room that the user has
   * left.
   */
  rootServerId: number | null;
  isRoomLeft?: boolean;
  /**
   * True when a chat's composer is hidden, because the channel is archived or the user isn't allowed to write in it.
   * Never true for drafts in threads or from rooms that the user had left, because these are stored elsewhere.
   */
  isClosed?: boolean;
  /** The reason why the composer is hidden. */
  notice?: string;
  name: string;
  text: string;
  /** Milliseconds since 1970. Null when the time of the last change is unknown. */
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
 * Returns the drafts of all chats, sorted by the latest message in the chat. The drafts in threads and in rooms that
 * the user has left come last.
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
      // The user has joined the room again, but isn't allowed to write in it. Without a composer, only this view can
      // show the draft.
      if (room?.isClosed) return [{ ...room, key: `left:${place}`, rootServerId, isClosed: false, at }];
      // The user has joined the room again. The draft is listed here until they open the room, and then returns to the
      // composer.
      if (room) return ofChats.some(({ key }) => key === room.key) ? [] : [{ ...room, at }];
      const name = leftRooms.find((left) => left.roomId === roomId)?.name;
      if (name === undefined || !text) return [];
      return [{ key: `left:${place}`, chatId: '', roomId, rootServerId, isRoomLeft: true, name, text, at }];
    });
  return [...ofChats, ...others];
}
