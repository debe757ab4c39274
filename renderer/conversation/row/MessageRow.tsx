import { CircleAlert } from 'lucide-react';
import { type FocusEvent, type MouseEvent, type PointerEvent, useState } from 'react';
import { shallowEqual, useDispatch, useSelector, useStore } from 'react-redux';
import { Icon } from '../../foundation/controls/Icon';
import { DateTime } from '../../foundation/dates/DateTime';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Message } from '../../server/chatAdapters/records';
import { messageRowLabel } from '../list/messageRowLabel';
import { buildMessageMenu } from '../menu/buildMessageMenu';
import { type MenuChoice, showMessageContextMenu } from '../menu/messageContextMenu';
import { messageMenuFlags } from '../menu/messageMenuFlags';
import { handleMenuAction } from '../menu/messageRowActions';
import { InlineMessageEditorContainer } from './editing/InlineMessageEditorContainer';
import { AuthorName, AuthorPicture } from './MessageAuthor';
import { MessageBubble } from './MessageBubble';
import { hasFooter, MessageFooter } from './MessageFooter';
import styles from './MessageRow.module.css';
import { MessageRowTools } from './MessageRowTools';
import { mapMessageRowState } from './mapMessageRowState';
import { hasAttachment } from './messageRowValues';
import { messageScene } from './messageScene';

/**
 * What the list gives each row. The row finds its author, follows pointer and focus, and draws the element that the list
 * finds by the message's key and walks by keyboard, so the list passes plain values and redraws no row for those.
 */
export interface MessageRowProps {
  /** As stored; an own message with its read ticks applied. */
  msg: Message;
  /** The message above is by somebody else, or of another day. */
  startsRun: boolean;
  /** The message below is by somebody else, or of another day. */
  endsRun: boolean;
  /** From `useRovingRows`; absent for a row that the keyboard passes over. */
  tabIndex?: 0 | -1;
  /** Must stay the same function between draws. */
  onRequestDelete: (message: Message) => void;
}

const CONTEXT_TARGET = '[data-row-context-target]';

const classes = (names: Array<string | false | undefined>) => names.filter(Boolean).join(' ');

export function MessageRow({ msg, startsRun, endsRun, tabIndex, onRequestDelete }: MessageRowProps) {
  const dispatch = useDispatch<AppDispatch>();
  const store = useStore<RootState>();
  const row = useSelector((state: RootState) => mapMessageRowState(state, msg), shallowEqual);
  const [isPointed, setPointed] = useState(false);
  const [isFocused, setFocused] = useState(false);
  const [messageMenuOpen, setMenuOpen] = useState(false);
  const [isPickerOpen, setPickerOpen] = useState(false);

  const { isOwn, isEditingInline, isSelecting } = row;
  const choose = ({ action, preset }: MenuChoice) => {
    // The menu goes with its button. What opens now gives the focus back to the row.
    document.getElementById(msg.id)?.focus({ preventScroll: true });
    dispatch(
      handleMenuAction(
        msg,
        { action, preset },
        // The menu closes first, and takes the focus with it.
        { openReactionPicker: () => setTimeout(() => setPickerOpen(true)), requestDelete: onRequestDelete },
      ),
    );
  };
  const openContextMenu = (event: MouseEvent) => {
    if (!(event.target as Element).closest(CONTEXT_TARGET)) return;
    const entries = buildMessageMenu(messageMenuFlags(messageScene(store.getState(), msg)));
    showMessageContextMenu(event, entries, { messageId: msg.id, onChoice: choose });
  };
  // What is drawn elsewhere for the row, as its menu is, tells of the pointer here too.
  const onPointerOver = ({ currentTarget, target }: PointerEvent) => setPointed(currentTarget.contains(target as Node));
  // The editor goes while it has the focus, which nobody hears of.
  const onFocus = ({ target }: FocusEvent) => setFocused(!isEditingInline && target.matches(':focus-visible'));
  const onBlur = ({ currentTarget, relatedTarget }: FocusEvent) =>
    setFocused((isIn) => isIn && currentTarget.contains(relatedTarget));

  const showsAuthor = msg.isGroupChat && !isOwn;
  const hasTools = !isSelecting && !isEditingInline && (isPointed || isFocused || messageMenuOpen || isPickerOpen);
  return (
    <article
      id={msg.id}
      className={classes([
        styles.row,
        isOwn && styles.own,
        startsRun && styles.startsRun,
        showsAuthor && styles.withAuthor,
        isSelecting && styles.selecting,
      ])}
      // Read as the row is reached; who reads on from row to row hears what stands in them.
      aria-label={isFocused || isSelecting ? messageRowLabel(msg, { isOwn, name: row.authorName }) : undefined}
      tabIndex={tabIndex}
      data-roving-row={tabIndex === undefined ? undefined : msg.id}
      onPointerOver={onPointerOver}
      onFocus={onFocus}
      onBlur={onBlur}
      onContextMenu={openContextMenu}
    >
      {row.canSelect && (
        <input
          type="checkbox"
          className={styles.check}
          id={`checkbox${msg.id}`}
          name="checkbox_messsages"
          aria-labelledby={msg.id}
          // Enter and Space on the row press it.
          data-row-menu-toggle=""
        />
      )}
      {startsRun && (
        <div className={styles.head}>
          {showsAuthor && <AuthorName userId={msg.userId} name={row.authorName} />}
          <time>{new DateTime(msg.createdAt ?? 0).showTime()}</time>
        </div>
      )}
      {isEditingInline && <InlineMessageEditorContainer />}
      {(!isEditingInline || hasAttachment(msg)) && (
        <div
          className={classes([
            styles.bubble,
            row.isHighlighted && styles.highlighted,
            msg.id.startsWith('pending_') && !msg.isSendFailed && styles.pending,
          ])}
          data-row-context-target
        >
          {showsAuthor && endsRun && !isSelecting && <AuthorPicture msg={msg} />}
          <MessageBubble msg={msg} row={row} />
          {hasTools && (
            <MessageRowTools
              msg={msg}
              isOwn={isOwn}
              messageMenuOpen={messageMenuOpen}
              isPickerOpen={isPickerOpen}
              onPickerOpenChange={setPickerOpen}
              onMenuOpenChange={setMenuOpen}
              onChoose={choose}
              onPointerGone={() => setPointed(false)}
            />
          )}
        </div>
      )}
      {msg.isSendFailed && (
        <div className={styles.failed}>
          <Icon icon={CircleAlert} size={14} />
          {translator.__('send_failed')}
        </div>
      )}
      {hasFooter(msg) && <MessageFooter msg={msg} isOwn={isOwn} />}
    </article>
  );
}
