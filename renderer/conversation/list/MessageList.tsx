import { useCallback, useMemo, useState } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { selectCurrentUserId } from '../../auth/authSelectors';
import { useRovingRows } from '../../foundation/controls/useRovingRows';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import {
  selectAiStream,
  selectDeliveredReceipts,
  selectReadReceipts,
} from '../../realtime/state/tarnisRealtimeSelectors';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { deleteMessagesAsync } from '../operations/deleteMessagesAsync';
import { messagePlainText, messageSnippet } from '../rendering/messageText';
import { ConnectedMessageRow } from '../row/ConnectedMessageRow';
import { AiStreamingBubble } from './AiStreamingBubble';
import { applyReadTicks } from './applyReadTicks';
import { DateSeparatorLine } from './DateSeparatorLine';
import { HistoryStartLine } from './HistoryStartLine';
import { heightBetween } from './loadedRows';
import { MemberUpdatesFold } from './MemberUpdatesFold';
import styles from './MessageList.module.css';
import { MessageScrollContainer } from './MessageScrollContainer';
import { foldKeyOf } from './memberUpdates';
import { memberUpdatesLabel } from './memberUpdatesLabel';
import type { ListLine } from './messageListLines';
import { NewMessagesLine } from './NewMessagesLine';
import { NoMessages } from './NoMessages';
import { newestReceiptOf } from './newestReceiptOf';
import { DeleteMessageDialog } from './notices/DeleteMessageDialog';
import { rowProps } from './rowProps';
import { NEW_MESSAGES_LINE } from './scrollPlaces';
import { useListReadMarking } from './useListReadMarking';
import { useScrolledChat } from './useScrolledChat';
import { useShownLines } from './useShownLines';

const selectRoom = (state: RootState, chatId: string) => {
  const { teamId, isGroupChat, retentionDays, roomCreatedAt } = state.chats.byId.get(chatId) as Chat;
  return { teamId, isGroupChat, retentionDays, roomCreatedAt };
};

/** The last message of the room that the others have read, and that has reached them. */
function useNewestReceipts(roomId: number | null, currentUserId: string | number | null) {
  const read = useSelector((state: RootState) => selectReadReceipts(state, roomId));
  const delivered = useSelector((state: RootState) => selectDeliveredReceipts(state, roomId));
  return {
    newestRead: useMemo(() => newestReceiptOf(read, currentUserId), [read, currentUserId]),
    newestDelivered: useMemo(() => newestReceiptOf(delivered, currentUserId), [delivered, currentUserId]),
  };
}

/** The loaded messages of one chat, oldest first. */
export function MessageList({ chatId }: { chatId: string }) {
  const dispatch = useDispatch<AppDispatch>();
  const currentUserId = useSelector(selectCurrentUserId);
  const chat = useScrolledChat(chatId);
  const room = useSelector((state: RootState) => selectRoom(state, chatId), shallowEqual);
  const { teamId } = room;
  const { newestRead, newestDelivered } = useNewestReceipts(teamId, currentUserId);
  const aiStream = useSelector((state: RootState) => selectAiStream(state, teamId));
  const [unwanted, setUnwanted] = useState<Message | null>(null);
  const { lines, rows, scroll, isAtEnd, loaded, toggleFold } = useShownLines(chatId, chat);
  useListReadMarking(teamId, chat.messageIds.length, isAtEnd);

  const lastLine = lines.findLast(({ kind }) => kind !== 'date' && kind !== 'new');
  const lastKey = lastLine?.kind === 'fold' ? lastLine.fold.key : lastLine?.key;
  const roving = useRovingRows({
    keys: {
      includes: (key) => lines.some((line) => key === (line.kind === 'fold' ? line.fold.key : line.key)),
      at: () => lastKey,
    },
    onReachTop: () => rows.box.current?.scrollTo({ top: 0 }),
  });

  const drawLine = (line: ListLine) => {
    const { kind, key } = line;
    switch (kind) {
      case 'date':
        return <DateSeparatorLine key={`date ${key}`} at={line.at} />;
      case 'new':
        return <NewMessagesLine key="new" id={NEW_MESSAGES_LINE} testId={NEW_MESSAGES_LINE} />;
      case 'fold': {
        const label = memberUpdatesLabel(line.fold);
        const foldKey = foldKeyOf(key);
        return (
          <MemberUpdatesFold
            key={foldKey}
            label={label}
            isOpen={line.isOpen}
            onToggle={() => toggleFold(foldKey)}
            rowProps={rowProps(foldKey, label, roving.tabIndexFor(foldKey))}
          />
        );
      }
      case 'notice': {
        const text = messagePlainText(line.message);
        return (
          <div
            key={key}
            id={key}
            dir="auto"
            className={`system-msg ${styles.notice}`}
            {...rowProps(key, text, roving.tabIndexFor(key))}
          >
            {text}
          </div>
        );
      }
      case 'message': {
        const { message, startsRun, endsRun } = line;
        const isOwn = String(message.userId) === String(currentUserId);
        return (
          <ConnectedMessageRow
            // The server gives a sent message another key; its row stays.
            key={message.clientUuid ?? key}
            msg={isOwn ? applyReadTicks(message, newestRead, newestDelivered) : message}
            startsRun={startsRun}
            endsRun={endsRun}
            tabIndex={roving.tabIndexFor(key)}
            onRequestDelete={setUnwanted}
          />
        );
      }
    }
  };

  const confirmDelete = useCallback(() => {
    if (unwanted && teamId) void dispatch(deleteMessagesAsync(teamId, [unwanted.id]));
    setUnwanted(null);
  }, [dispatch, unwanted, teamId]);

  const { first, end } = rows.range;
  return (
    <>
      <DeleteMessageDialog
        isOpen={unwanted !== null}
        preview={unwanted ? messageSnippet(unwanted) : ''}
        onCancel={() => setUnwanted(null)}
        onConfirm={confirmDelete}
      />
      <MessageScrollContainer chat={chat} rows={rows} scroll={scroll} isAtEnd={isAtEnd}>
        {/* biome-ignore lint/a11y/useSemanticElements: a section has no role without its name */}
        <div
          role="region"
          className={styles.region}
          aria-label={translator.__('chat_message_list')}
          {...roving.listProps}
        >
          {lines.length === 0 && !aiStream && (
            <div className={styles.face}>
              <NoMessages chatId={chatId} />
            </div>
          )}
          {lines.length > 0 && <HistoryStartLine {...room} historyStartReached={!chat.isTopScroll} />}
          <div className={styles.space} style={{ height: heightBetween(loaded, 0, first) }} />
          <div ref={rows.holder} className={styles.rows}>
            {lines.map(drawLine)}
          </div>
          <div className={styles.space} style={{ height: heightBetween(loaded, end, loaded.keys.length) }} />
          {aiStream && <AiStreamingBubble {...aiStream} isGroupChat={room.isGroupChat} />}
        </div>
      </MessageScrollContainer>
    </>
  );
}
