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
import { messageActionContext } from './messageActionContext';
import { hasAttachment } from './messageRowValues';

/**
 * A row is rendered again whenever one of these values changes. So the list passes only what the row can't get from the
 * store itself.
 */
export interface MessageRowProps {
  msg: Message;
  /** True when the message above is by another author or from another day. */
  startsRun: boolean;
  /** True when the message below is by another author or from another day. */
  endsRun: boolean;
  /** True to show the time above the message, as at the start of a run and after a pause. */
  showsTime: boolean;
  /** Set by `useRovingRows`. Undefined when the arrow keys skip the row. */
  tabIndex?: 0 | -1;
  /** Must always be the same function, because all rows are rendered again when it changes. */
  onRequestDelete: (message: Message) => void;
}

const CONTEXT_TARGET = '[data-row-context-target]';

const classes = (names: Array<string | false | undefined>) => names.filter(Boolean).join(' ');

export function MessageRow(props: MessageRowProps) {
  const { msg, startsRun, endsRun, showsTime, tabIndex, onRequestDelete } = props;
  const dispatch = useDispatch<AppDispatch>();
  const store = useStore<RootState>();
  const row = useSelector((state: RootState) => mapMessageRowState(state, msg), shallowEqual);
  const [isPointed, setPointed] = useState(false);
  const [isFocused, setFocused] = useState(false);
  const [messageMenuOpen, setMenuOpen] = useState(false);
  const [isPickerOpen, setPickerOpen] = useState(false);

  const { isOwn, isEditingInline, isSelecting } = row;
  const choose = ({ action, preset }: MenuChoice) => {
    // Moves the focus to the row, because the menu's button disappears with the menu. A dialog that opens from the menu
    // can later return the focus to the row.
    document.getElementById(msg.id)?.focus({ preventScroll: true });
    dispatch(
      handleMenuAction(
        msg,
        { action, preset },
        // Opens the picker only after the menu has closed. Otherwise, the closing menu would take the focus away from
        // the picker.
        { openReactionPicker: () => setTimeout(() => setPickerOpen(true)), requestDelete: onRequestDelete },
      ),
    );
  };
  const openContextMenu = (event: MouseEvent) => {
    if (!(event.target as Element).closest(CONTEXT_TARGET)) return;
    const entries = buildMessageMenu(messageMenuFlags(messageActionContext(store.getState(), msg)));
    showMessageContextMenu(event, entries, { messageId: msg.id, onChoice: choose });
  };
  // React also calls this for the row's menu, although the menu's element is outside the row. The pointer has then left
  // the row.
  const onPointerOver = ({ currentTarget, target, pointerType }: PointerEvent) =>
    pointerType !== 'touch' && setPointed(currentTarget.contains(target as Node));
  // On a touch screen, the toolbar appears only after the tap. Otherwise, a tap beside a message would hit "Like".
  const onClickCapture = ({ currentTarget, target, nativeEvent }: MouseEvent) =>
    (nativeEvent as globalThis.PointerEvent).pointerType === 'touch' &&
    setPointed(currentTarget.contains(target as Node));
  // On a touch screen, the pointer leaves the row when the user lifts the finger. The toolbar must stay until they touch
  // something else, because they couldn't press its buttons otherwise.
  const onPointerLeave = ({ pointerType }: PointerEvent) => pointerType !== 'touch' && setPointed(false);
  // Ignores the focus of an editor inside the row. An editor is removed without a blur event, so the row's toolbar
  // would stay visible afterwards.
  const onFocus = ({ target }: FocusEvent) => setFocused(!isEditingInline && target.matches(':focus-visible'));
  const onBlur = ({ currentTarget, relatedTarget }: FocusEvent) =>
    setFocused((isIn) => isIn && currentTarget.contains(relatedTarget));

  // In a direct chat, an answer of Ask AI would otherwise look like a message of the other person.
  const showsAuthor = (msg.isGroupChat || msg.isAiAuthor) && !isOwn;
  const hasTools = !isSelecting && !isEditingInline && (isPointed || isFocused || messageMenuOpen || isPickerOpen);
  return (
    <article
      id={msg.id}
      className={classes([
        styles.row,
        isOwn && styles.own,
        showsTime && styles.withTime,
        showsAuthor && styles.withAuthor,
        isSelecting && styles.selecting,
      ])}
      // Screen readers read this summary for a focused row or its checkbox. Other rows have no label, so that the whole
      // message is read.
      aria-label={isFocused || isSelecting ? messageRowLabel(msg, { isOwn, name: row.authorName }) : undefined}
      tabIndex={tabIndex}
      data-roving-row={tabIndex === undefined ? undefined : msg.id}
      onPointerOver={onPointerOver}
      onClickCapture={onClickCapture}
      onPointerLeave={onPointerLeave}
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
          // This attribute lets Enter and Space on the row toggle the checkbox.
          data-row-menu-toggle=""
        />
      )}
      {showsTime && (
        <div className={styles.head}>
          {showsAuthor && startsRun && <AuthorName userId={msg.userId} name={row.authorName} />}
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
