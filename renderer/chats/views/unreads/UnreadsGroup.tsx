/*
 * Shows one conversation with unread messages: a header with the count and the actions, the
 * messages loaded for it, and a button for the rest. The conversation and its count come from the
 * parent, while the messages and their loading status are read from `unreadsView.groups`, which
 * `loadUnreadsGroup` fills. The count can therefore be known before the messages are, and the
 * component decides from both whether to show a spinner, an error, rows or a remainder. It starts
 * a load itself only when the user retries.
 */
import { memo } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { catchUpOnChatAsync } from '../../../askAi/chat/askInChatAsync';
import controls from '../../../foundation/controls/controls.module.css';
import { Spinner } from '../../../foundation/controls/Spinner';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { translator } from '../../../foundation/text/translator';
import { selectChatId } from '../../../navigation/selectChatId';
import { openMessageInRoom } from '../../lifecycle/openMessageInRoom';
import { chatDisplayName } from '../../store/chatDisplayName';
import { ChatPicture } from '../shared/ChatPicture';
import { ErrorLine } from '../shared/ErrorLine';
import { RowAction } from '../shared/RowAction';
import listStyles from '../shared/ViewList.module.css';
import { loadUnreadsGroup } from './loadUnreadsGroup';
import { markChatReadNow } from './markChatReadNow';
import { UnreadRow, type UnreadRowContext } from './UnreadRow';
import styles from './UnreadsView.module.css';
import { type UnreadConversation, unreadsViewActions } from './unreadsViewSlice';

interface UnreadsGroupProps extends UnreadRowContext {
  conversation: UnreadConversation;
}

/** One conversation in the view of unread messages, with its newest unread messages. */
export const UnreadsGroup = memo(function UnreadsGroup({ conversation, ...context }: UnreadsGroupProps) {
  // Both IDs belong to the same conversation: `chatId` is its key in the store, and `roomId` is
  // needed to open a single message.
  const { chatId, roomId, unreadCount } = conversation;
  const dispatch = useDispatch<AppDispatch>();
  // Undefined before the first load and again after the group is forgotten. A missing group is
  // treated like one that is loading, so the spinner appears at once.
  const group = useSelector(({ unreadsView }: RootState) => unreadsView.groups[chatId]);
  const name = useSelector((state: RootState) => chatDisplayName(state, state.chats.byId.get(chatId)));
  // The spinner needs an empty list, so rows that the store still holds during a reload stay
  // visible without it.
  const rows = group?.rows ?? [];
  const open = () => void dispatch(selectChatId(chatId));
  const canCatchUp = useSelector(({ askAi }: RootState) => askAi.summariesEnabled && askAi.unreadDigestEnabled);
  const catchUp = () => {
    // This ID is passed on, because `catchUpOnChatAsync` can't find the first unread message while the conversation is
    // still loading.
    const firstUnreadId = group?.firstUnreadId;
    // `firstUnreadId` was read before this call, so it doesn't depend on what opening the
    // conversation does to the group. It can be undefined, and the catch-up is requested all the
    // same.
    open();
    void dispatch(catchUpOnChatAsync(chatId, firstUnreadId));
  };
  const markRead = () => {
    dispatch(markChatReadNow(chatId));
    // Without this, the messages just marked as read would stay in the store and could show again
    // when the conversation next becomes unread.
    dispatch(unreadsViewActions.groupForgotten(chatId));
  };
  // With 8 unread messages and 5 rows, the button at the bottom offers 3 more. Until the group is
  // ready this is 0, because the rows to subtract aren't final. If the count has fallen below the
  // number of rows, the result is negative and the button stays hidden.
  const others = group?.status === 'ready' ? unreadCount - rows.length : 0;
  return (
    <section className={styles.group} aria-label={name}>
      <header className={styles.head}>
        <button type="button" className={styles.name} onClick={open}>
          <ChatPicture chatId={chatId} name={name} size={36} />
          <b dir="auto" title={name}>
            {name}
          </b>
        </button>
        <span className={styles.new}>{fillTemplate('chat_unreads_new_count', { count: unreadCount })}</span>
        <span className={styles.actions}>
          {canCatchUp && <RowAction onClick={catchUp}>{translator.__('ask_ai_digest_catch_up')}</RowAction>}
          <RowAction isMain onClick={markRead}>
            {translator.__('chat_unreads_mark_read')}
          </RowAction>
        </span>
      </header>
      {group?.status === 'failed' && (
        <ErrorLine
          text={group.error ?? translator.__('chat_unreads_load_failed')}
          onRetry={() => void dispatch(loadUnreadsGroup(chatId))}
        />
      )}
      {rows.length === 0 && (!group || group.status === 'loading') && (
        <Spinner className={styles.wait} label={translator.__('please_wait')} />
      )}
      <ul className={listStyles.list}>
        {rows.map((row) => (
          <UnreadRow
            key={row.messageId}
            {...context}
            row={row}
            onOpen={({ messageId }) => void dispatch(openMessageInRoom({ roomId, messageId }))}
          />
        ))}
      </ul>
      {others > 0 && (
        <button type="button" className={`${controls.link} ${styles.others}`} onClick={open}>
          {fillTemplate('chat_unreads_more', { count: others })}
        </button>
      )}
    </section>
  );
});
