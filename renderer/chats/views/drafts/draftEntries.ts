import { editorHtmlToMarkup, markupToEditorHtml } from '../../../foundation/messageText/editorHtml';
import type { RootState } from '../../../foundation/store/store';
import type { Chat } from '../../../server/chatAdapters/records';
import type { ThreadDrafts } from '../../../threads/threadDrafts';
import { chatDisplayName } from '../shared/chatDisplayName';

/** A message that was begun and not sent. */
export interface DraftEntry {
  key: string;
  chatId: string;
  roomId: number;
  /** The thread that it answers in. */
  rootServerId: number | null;
  name: string;
  text: string;
  /** When it was last changed, where that is known. */
  at: number | null;
}

/** What an editor holds, on one line. */
const editorPlainText = (html: string | null | undefined): string =>
  html ? editorHtmlToMarkup(html).text.replace(/\s+/g, ' ').trim() : '';

const draftText = ({ draftPreview, messageBody }: Chat): string => draftPreview?.trim() || editorPlainText(messageBody);

const lastAt = ({ chats }: RootState, { chatId }: DraftEntry): number =>
  Number(chats.byId.get(chatId)?.lastMsgCreatedAt) || 0;

/** The drafts of the listed chats, those of the latest conversations first, and then those of threads. */
export function draftEntries(state: RootState, threadDrafts: ThreadDrafts): DraftEntry[] {
  const { pinnedChatIds, openChatIds, byId } = state.chats;
  const byRoom = new Map<number, DraftEntry>();
  for (const chatId of new Set([...pinnedChatIds, ...openChatIds])) {
    const chat = byId.get(chatId);
    const roomId = Number(chat?.teamId);
    if (!chat || chat.archived || !roomId) continue;
    const name = chatDisplayName(state, chat);
    byRoom.set(roomId, { key: chatId, chatId, roomId, rootServerId: null, name, text: draftText(chat), at: null });
  }
  const ofChats = [...byRoom.values()]
    .filter(({ text }) => text)
    .sort((one, other) => lastAt(state, other) - lastAt(state, one));
  const ofThreads = Object.entries(threadDrafts)
    .sort(([, one], [, other]) => other.at - one.at)
    .flatMap(([place, { body, at }]): DraftEntry[] => {
      const [roomId = 0, rootServerId = 0] = place.split(':').map(Number);
      const room = byRoom.get(roomId);
      const text = editorPlainText(markupToEditorHtml(body));
      return room && rootServerId && text ? [{ ...room, key: `thread:${place}`, rootServerId, text, at }] : [];
    });
  return [...ofChats, ...ofThreads];
}
