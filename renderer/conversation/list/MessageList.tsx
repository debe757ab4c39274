/*
 * Draws one chat's messages, but creates elements only for the current range of rows and fills the
 * rest with two empty blocks of matching height. One hook supplies the lines, the range, the
 * scroll object and whether the end is in view; the key handling, the read marking and the scroll
 * container all work from these. A row asks for deletion by handing its message up to the list,
 * which opens the dialog and dispatches the deletion after the user confirms.
 */
import { useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { selectCurrentUserId } from '../../auth/authSelectors';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { OngoingSoundsContext } from '../../media/OngoingSounds';
import {
  selectAiStream,
  selectDeliveredReceipts,
  selectReadReceipts,
} from '../../realtime/state/tarnisRealtimeSelectors';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { deleteMessagesAsync } from '../changes/deleteMessagesAsync';
import { messageSnippet } from '../text/messageText';
import { AiStreamingBubble } from './AiStreamingBubble';
import { ChatAnnouncer } from './ChatAnnouncer';
import { HistoryStartLine } from './HistoryStartLine';
import { drawnKeyOf, ListLineView, rovingKeyOf } from './ListLineView';
import { heightBetween } from './loadedRows';
import styles from './MessageList.module.css';
import { MessageScrollContainer } from './MessageScrollContainer';
import { isHistoryMissing, NoMessages } from './NoMessages';
import { newestReceiptOf } from './newestReceiptOf';
import { AutoTranslateSuggestionContainer } from './notices/AutoTranslateSuggestionContainer';
import { DeleteMessageDialog } from './notices/DeleteMessageDialog';
import { UnreadDigestNoticeContainer } from './notices/UnreadDigestNoticeContainer';
import { useAutoTranslation } from './useAutoTranslation';
import { useFailedHistory } from './useFailedHistory';
import { useListKeys } from './useListKeys';
import { useListReadMarking } from './useListReadMarking';
import { useOngoingSounds } from './useOngoingSounds';
import { useScrolledChat } from './useScrolledChat';
import { useShownLines } from './useShownLines';
import { useStopAtUnread } from './useStopAtUnread';

const selectRoom = (state: RootState, chatId: string) => {
  // The chat must be in the store, because taking fields from undefined would throw. `MessageArea`
  // draws the list only for a chat it has found.
  const { teamId, isGroupChat, retentionDays, roomCreatedAt, isTopScroll } = state.chats.byId.get(chatId) as Chat;
  // Each call builds a new object, so the caller has to compare with `shallowEqual`; otherwise
  // every store change would render the list again. The start of the history counts as reached
  // when `isTopScroll` is false.
  return { teamId, isGroupChat, retentionDays, roomCreatedAt, historyStartReached: !isTopScroll };
};

/**
 * Returns the IDs of the newest message that another person has read, and of the newest one that has reached another
 * person's device.
 */
function useNewestReceipts(roomId: number | null, currentUserId: string | number | null) {
  const read = useSelector((state: RootState) => selectReadReceipts(state, roomId));
  const delivered = useSelector((state: RootState) => selectDeliveredReceipts(state, roomId));
  // Both searches are memoized, so they run again only when their receipts or the current user
  // change, not on each render of the list.
  return {
    newestRead: useMemo(() => newestReceiptOf(read, currentUserId), [read, currentUserId]),
    newestDelivered: useMemo(() => newestReceiptOf(delivered, currentUserId), [delivered, currentUserId]),
  };
}

/** The loaded messages of a chat, oldest first. */
export function MessageList({ chatId }: { chatId: string }) {
  const dispatch = useDispatch<AppDispatch>();
  const currentUserId = useSelector(selectCurrentUserId);
  const chat = useScrolledChat(chatId);
  const room = useSelector((state: RootState) => selectRoom(state, chatId), shallowEqual);
  // The team ID also serves as the room ID for receipts, the AI stream, read marking and deletion.
  const { teamId } = room;
  const receipts = useNewestReceipts(teamId, currentUserId);
  // Reduced to a boolean, so the list renders again when an answer starts or ends, but not for
  // each piece of text in between.
  const isAnswering = useSelector((state: RootState) => selectAiStream(state, teamId) !== null);
  const isMissing = useSelector((state: RootState) => isHistoryMissing(state, chatId));
  // The message whose deletion waits for the user's answer. The dialog is open as long as this
  // isn't null.
  const [unwanted, setUnwanted] = useState<Message | null>(null);
  // `lines` holds what is drawn now, while `loaded` covers all loaded rows, including those
  // outside the range.
  const { lines, rows, scroll, isAtEnd, loaded, toggleFold } = useShownLines(chatId, chat);
  const listKeys = useListKeys(lines, rows, loaded);
  // A chat that opens at an old message shows its end until that message is loaded.
  const isLoading = useSelector((state: RootState) => state.chats.historyLoads.includes(chatId));
  // The last argument allows read marking only while the end is in view, the chat isn't dirty and
  // no history is loading.
  useListReadMarking(teamId, chat.messageIds.length, isAtEnd && !chat.isDirty && !isLoading);
  useStopAtUnread(chatId, chat.messageIds.length, isAtEnd);
  useAutoTranslation(chatId, chat.messageIds.length);
  useFailedHistory(chatId);
  // The sounds are kept here and reach the rows through the context, so they don't depend on a
  // single row staying drawn.
  const sounds = useOngoingSounds();

  const deleteMessage = ({ id }: Message) => {
    // The dialog must close first, because this returns the focus to the message's row. When the row is then removed,
    // the list moves the focus to the next row.
    flushSync(() => setUnwanted(null));
    // Without a team ID nothing is dispatched. The result isn't awaited, since the dialog has
    // already closed.
    if (teamId) void dispatch(deleteMessagesAsync(teamId, [id]));
  };

  // The blocks above and below keep the scroll height as if all rows were drawn. With `first` 20,
  // `end` 50 and 200 loaded rows, the upper block takes the height between 0 and 20, and the lower
  // one that between 50 and 200.
  const { first, end } = rows.range;
  return (
    <OngoingSoundsContext value={sounds}>
      {unwanted && (
        <DeleteMessageDialog
          preview={messageSnippet(unwanted)}
          onCancel={() => setUnwanted(null)}
          onConfirm={() => deleteMessage(unwanted)}
        />
      )}
      <ChatAnnouncer chatId={chatId} />
      <UnreadDigestNoticeContainer key={chatId} chatId={chatId} />
      <AutoTranslateSuggestionContainer chatId={chatId} roomId={teamId} messageIds={chat.messageIds} />
      <MessageScrollContainer chatId={chatId} chat={chat} rows={rows} scroll={scroll} isAtBottom={isAtEnd}>
        {/* biome-ignore lint/a11y/useSemanticElements: a section has no role without a name */}
        <div
          role="region"
          className={styles.region}
          aria-label={translator.__('chat_message_list')}
          {...listKeys.listProps}
        >
          {lines.length === 0 && !isAnswering && (
            <div className={styles.face}>
              <NoMessages chatId={chatId} />
            </div>
          )}
          {lines.length > 0 && (isMissing ? <NoMessages chatId={chatId} /> : <HistoryStartLine {...room} />)}
          <div className={styles.space} style={{ height: heightBetween(loaded, 0, first) }} />
          <div ref={rows.holder} className={styles.rows}>
            {lines.map((line) => (
              <ListLineView
                key={drawnKeyOf(line)}
                line={line}
                tabIndex={listKeys.tabIndexFor(rovingKeyOf(line) ?? '')}
                currentUserId={currentUserId}
                {...receipts}
                onToggleFold={toggleFold}
                onRequestDelete={setUnwanted}
              />
            ))}
          </div>
          <div className={styles.space} style={{ height: heightBetween(loaded, end, loaded.keys.length) }} />
          <AiStreamingBubble roomId={teamId} isGroupChat={room.isGroupChat} />
        </div>
      </MessageScrollContainer>
    </OngoingSoundsContext>
  );
}
