/*
 * Draws one message of a thread, either its root or a reply, reusing the conversation's bubble,
 * menu and reaction parts. The thread's message is first converted to the conversation's message
 * shape, which the label, the body and the menu work with; reactions and AI marks use the thread's
 * own record. Pointer, keyboard focus and open menus are tracked separately, and the buttons are
 * mounted while at least one of them applies. Reactions, translation and menu choices are
 * dispatched as thread actions.
 */
import { Pin } from 'lucide-react';
import { type FocusEvent, memo, type RefObject, useMemo, useRef, useState } from 'react';
import { shallowEqual, useDispatch, useSelector, useStore } from 'react-redux';
import { messageRowLabel } from '../conversation/list/messageRowLabel';
import { MessageMenu } from '../conversation/menu/MessageMenu';
import { ReactionChips } from '../conversation/reactions/ReactionChips';
import { ReactionPicker } from '../conversation/reactions/ReactionPicker';
import { AuthorAvatar } from '../conversation/row/AuthorAvatar';
import { AuthorName } from '../conversation/row/MessageAuthor';
import { MessageBubble } from '../conversation/row/MessageBubble';
import { mapMessageRowState } from '../conversation/row/mapMessageRowState';
import { Icon } from '../foundation/controls/Icon';
import { formatWhen } from '../foundation/dates/formatWhen';
import { useNewDay } from '../foundation/dates/useNewDay';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { reactionsModalActions } from '../modals/reactionsModal';
import type { Message, ThreadMessage } from '../server/chatAdapters/records';
import { canPostInChat } from '../server/chatAdapters/roomKinds';
import { ThreadAnswerMarks } from './ThreadAnswerMarks';
import styles from './ThreadMessageRow.module.css';
import { handleThreadMenuAction, threadMessageMenu, toRowMessage } from './threadMessageActions';
import { toggleThreadReactionAsync, toggleThreadTranslation } from './threadMessageThunks';
import { selectThreadPanel } from './threadsSelectors';

interface ThreadMessageRowProps {
  message: ThreadMessage;
  chatId: string;
  roomId: number;
  /**
   * Affects the avatar, 32 instead of 24 pixels, and the test ID. The root otherwise behaves like
   * a reply.
   */
  isRoot?: boolean;
  isHighlighted?: boolean;
  /** Set by `useRovingRows`: 0 for the row that the Tab key reaches, and -1 for all others. */
  tabIndex?: 0 | -1;
  /** Must always be the same function. Otherwise, all rows are rendered again. */
  onRequestDelete: (message: Message) => void;
}

/**
 * True when the thread shows the message's reactions. If the message was also sent to the channel, only the channel
 * shows them.
 */
const hasReactionsHere = ({ threadOnly, serverId, isSystemMsg, pending }: ThreadMessage): boolean =>
  threadOnly && Boolean(serverId) && !isSystemMsg && !pending;

/**
 * Both settings count as on unless they are exactly false, so a missing setting doesn't block
 * reactions. For example, with EnableChatReaction undefined and EnableReaction false, the answer
 * is no. The chat must also not be archived and must allow posting.
 */
function selectCanReact({ auth, chats }: RootState, chatId: string): boolean {
  const { EnableChatReaction, EnableReaction } = auth.conf;
  const chat = chats.byId.get(chatId);
  return EnableChatReaction !== false && EnableReaction !== false && !chat?.archived && canPostInChat(chat);
}

interface ToolsProps extends Pick<ThreadMessageRowProps, 'message' | 'onRequestDelete'> {
  /**
   * The same message as `message`, in the conversation's shape, which the menu needs.
   */
  msg: Message;
  /**
   * Refers to the row's element, so that the focus has somewhere to go when the menu closes.
   */
  row: RefObject<HTMLElement | null>;
  canReact: boolean;
  onOpenChange: (isOpen: boolean) => void;
}

/**
 * The buttons of a row. They are rendered only while the row has the pointer or the keyboard focus, or while one of its
 * menus is open.
 */
function Tools({ message, msg, row, canReact, onRequestDelete, onOpenChange }: ToolsProps) {
  const dispatch = useDispatch<AppDispatch>();
  // Reads the store once per render, without subscribing. The entries are therefore as current as
  // the last render of these buttons.
  const entries = threadMessageMenu(useStore<RootState>().getState(), msg);
  const [isPickerOpen, setPickerOpen] = useState(false);
  // The row is told as well, because it would otherwise remove the buttons, and the open picker
  // with them, once the pointer leaves.
  const openPicker = (isOpen: boolean) => {
    setPickerOpen(isOpen);
    onOpenChange(isOpen);
  };
  // A message that is still being sent has no buttons. The check comes after the hooks, which must
  // run in every render.
  if (message.pending) return null;
  return (
    <span className={styles.tools}>
      {canReact && hasReactionsHere(message) && (
        <ReactionPicker
          reactions={message.reactions}
          open={isPickerOpen}
          onOpenChange={openPicker}
          toggleId={`thread-add-reaction-${message.id}`}
          toggleTestId="thread-msg-add-reaction"
          testId="thread-reaction"
          hasCloseButton
          handleEmojiClick={(emoji) =>
            message.serverId && dispatch(toggleThreadReactionAsync({ serverId: message.serverId, emoji }))
          }
        />
      )}
      <MessageMenu
        entries={entries}
        testId="thread-msg-menu"
        onOpenChange={onOpenChange}
        onAction={(choice) => {
          // The menu's button disappears when the menu closes, so the row gets the keyboard focus.
          row.current?.focus({ preventScroll: true });
          // The thread's own handler gets the choice, together with the callback that asks the
          // user before deleting or otherwise handles the request.
          dispatch(handleThreadMenuAction({ msg, choice, onRequestDelete }));
        }}
      />
    </span>
  );
}

function Body({ msg }: { msg: Message }) {
  const dispatch = useDispatch<AppDispatch>();
  // Without a server ID, a click on the translation toggle does nothing.
  const { serverId } = msg;
  // Hides the usual mark of a pinned message, because this row shows its own pin icon.
  const shown = useMemo(() => ({ ...msg, pinned: false }), [msg]);
  // Depends on the memoised copy above. shallowEqual keeps the previous state object while its
  // fields are equal, so the memo below isn't recomputed either.
  const state = useSelector((root: RootState) => mapMessageRowState(root, shown), shallowEqual);
  // While a message is being edited, an editor replaces its text in the conversation, but not in the thread.
  const row = useMemo(() => ({ ...state, isEditingInline: false }), [state]);
  return (
    <MessageBubble
      msg={shown}
      row={row}
      isTranslationFirst
      onToggleTranslation={() => serverId && dispatch(toggleThreadTranslation(serverId))}
    />
  );
}

/**
 * Memoised, so a row is skipped when its parent renders again with the same props. This works only
 * if the parent keeps unchanged message objects and callbacks identical.
 */
export const ThreadMessageRow = memo(function ThreadMessageRow(props: ThreadMessageRowProps) {
  const { message, chatId, roomId, isRoot = false, isHighlighted = false, tabIndex, onRequestDelete } = props;
  const dispatch = useDispatch<AppDispatch>();
  const [isPointed, setPointed] = useState(false);
  const [isFocused, setFocused] = useState(false);
  // Keeps the buttons mounted while a menu or the picker is open, even if the pointer and the
  // focus have gone elsewhere.
  const [isOpen, setOpen] = useState(false);
  const row = useRef<HTMLElement>(null);
  // Memoised because the body's own memo and selector depend on the identity of this object.
  const msg = useMemo(() => toRowMessage(message, { chatId, roomId }), [message, chatId, roomId]);
  const canReact = useSelector((state: RootState) => selectCanReact(state, chatId));
  useNewDay();
  // Picks two fields from the row state, so that other changes in it don't render the whole row.
  // The body subscribes to the full state itself.
  const { isOwn, authorName } = useSelector((state: RootState) => {
    const { isOwn: own, authorName: name } = mapMessageRowState(state, msg);
    return { isOwn: own, authorName: name };
  }, shallowEqual);

  // React's focus events bubble, so the target may be a button inside the row. Testing
  // :focus-visible shows the buttons for keyboard users, while a mouse click on the row normally
  // doesn't count.
  const onFocus = ({ target }: FocusEvent) => setFocused(target.matches(':focus-visible'));
  // Moving from the row to one of its own buttons keeps the state; otherwise that button would
  // vanish as it got the focus. If the focus leaves the page, relatedTarget is null, contains
  // returns false and the state is cleared. A blur can't turn the state on.
  const onBlur = ({ currentTarget, relatedTarget }: FocusEvent) =>
    setFocused((isIn) => isIn && currentTarget.contains(relatedTarget));
  // Looks up the open thread at the time of the click, so the row needn't subscribe to it. Without
  // a root ID, nothing opens.
  const showReactors = (tab: string) =>
    dispatch((_dispatch, getState) => {
      const threadRootId = selectThreadPanel(getState())?.rootServerId;
      if (threadRootId) dispatch(reactionsModalActions.opened({ messageId: message.id, tab, threadRootId }));
    });
  const { userName, createdAt, isEdited, pinned, pending } = message;
  return (
    <article
      ref={row}
      className={[styles.row, pending && styles.pending, isHighlighted && styles.highlighted].filter(Boolean).join(' ')}
      tabIndex={tabIndex}
      aria-label={messageRowLabel(msg, { isOwn, name: authorName })}
      data-testid={isRoot ? 'thread-root' : 'thread-reply'}
      data-server-id={message.serverId ?? ''}
      data-roving-row={tabIndex === undefined ? undefined : message.id}
      // React also reports pointer events from the row's menu here, although the menu isn't inside the row's element.
      // Such events are ignored.
      onPointerOver={({ currentTarget, target }) => setPointed(currentTarget.contains(target as Node))}
      onPointerLeave={() => setPointed(false)}
      onFocus={onFocus}
      onBlur={onBlur}
    >
      <AuthorAvatar author={message} size={isRoot ? 32 : 24} />
      <div className={styles.content}>
        <div className={styles.head}>
          <AuthorName userId={message.userId} name={authorName || userName || ''} />
          {createdAt && <time>{formatWhen(createdAt)}</time>}
          {isEdited && <span>{translator.__('edited_word')}</span>}
          {pinned && (
            <span role="img" aria-label={translator.__('chat_pinned')} data-testid="thread-msg-pinned">
              <Icon icon={Pin} size={12} />
            </span>
          )}
        </div>
        {message.bodyMasked ? <i>{translator.__('sender_message_notified_read')}</i> : <Body msg={msg} />}
        {message.isAiAuthor && (
          <ThreadAnswerMarks message={message} canVote={hasReactionsHere(message)} canReact={canReact} />
        )}
        {hasReactionsHere(message) && message.reactions.length > 0 && (
          <ReactionChips reactions={message.reactions} onReactionClick={showReactors} testId="thread-reaction" />
        )}
      </div>
      {(isPointed || isFocused || isOpen) && (
        <Tools
          message={message}
          msg={msg}
          row={row}
          canReact={canReact}
          onRequestDelete={onRequestDelete}
          onOpenChange={setOpen}
        />
      )}
    </article>
  );
});
