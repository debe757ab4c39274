/*
 * Draws the time, the reaction buttons, the thread reply button and the menu of a message while
 * its row is active. The exported component mounts the inner toolbar only while it is visible, so
 * hidden rows run none of its selectors. The inner toolbar prepares each part as a keyed element
 * or a falsy value, then arranges the parts in one of three orders. Whether the picker is open is
 * held by the parent, and every action goes back to it through callbacks.
 */
import { MessagesSquare } from 'lucide-react';
import { useState } from 'react';
import { useSelector } from 'react-redux';
import { selectCurrentUserId } from '../../auth/authSelectors';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { hasReacted } from '../reactions/hasReacted';
import { ReactionIcon } from '../reactions/ReactionIcon';
import { ReactionPicker } from '../reactions/ReactionPicker';
import { rankReactions } from '../reactions/reactionUsage';
import type { MenuEntry, MenuItemEntry } from './buildMessageMenu';
import { MessageMenu } from './MessageMenu';
import { MessageTimeStatus, type TickedMessage } from './MessageTimeStatus';
import styles from './menu.module.css';

export interface MessageHoverToolbarProps {
  msg: TickedMessage;
  /**
   * True while the row has the pointer or the focus, or while its menu or picker is open. Otherwise nothing is drawn.
   */
  visible: boolean;
  isOwnMessage: boolean;
  /** True for notes to oneself. They have no recipients, so no delivery state is shown after they were sent. */
  hideStatus?: boolean;
  /** True to show the toolbar above the message. Otherwise, it is beside the message's bubble. */
  floating?: boolean;

  menuEntries: readonly MenuEntry[];
  onMenuAction: (entry: MenuItemEntry) => void;
  onMenuOpenChange: (isOpen: boolean) => void;

  canReplyInThread?: boolean;
  onReplyInThread?: () => void;

  enableReaction: boolean;
  /**
   * Undefined counts as allowed; only an explicit false prevents adding reactions.
   */
  canAddReactions?: boolean;
  reactionPickerOpen: boolean;
  onReactionPickerOpenChange: (isOpen: boolean) => void;
  onEmojiClick: (emoji: string, action: 'add' | 'remove') => void;
}

const QUICK_REACTIONS = 3;

type QuickReactionsProps = Pick<MessageHoverToolbarProps, 'msg' | 'onEmojiClick'>;

/**
 * Offers the reactions that `rankReactions` picks for this user. The ranking lasts as long as the
 * component is mounted, so it is computed again the next time the toolbar appears. Whether a
 * button is pressed is still derived from the message at each render.
 */
function QuickReactions({ msg, onEmojiClick }: QuickReactionsProps) {
  const userId = useSelector(selectCurrentUserId);
  const configured = useSelector((state: RootState) => state.auth.conf.reactionsConfig);
  const icons = useSelector((state: RootState) => state.auth.conf.reactionIcons);
  // The order of the reactions is computed only once, so that their buttons don't move under the pointer.
  const [keys] = useState(() =>
    rankReactions(
      userId,
      (configured ?? []).map(({ key }) => key),
      QUICK_REACTIONS,
    ),
  );
  return keys.map((key) => {
    // The ranked keys are fixed at mounting, but the configuration can change afterwards. If a key
    // is no longer found, the title falls back to the key itself. An icon from `reactionIcons`
    // takes precedence over the one in the configuration.
    const reaction = configured?.find((each) => each.key === key);
    const isMine = hasReacted(msg.reactions, key, Number(userId));
    return (
      <button
        key={key}
        type="button"
        className={controls.iconButton}
        title={reaction?.label || key}
        aria-pressed={isMine}
        onClick={() => onEmojiClick(key, isMine ? 'remove' : 'add')}
      >
        <ReactionIcon emoji={key} iconUrl={icons?.[key] ?? reaction?.icon_url} />
      </button>
    );
  });
}

function Toolbar(props: MessageHoverToolbarProps) {
  const { msg, isOwnMessage, hideStatus, floating = false, canReplyInThread, enableReaction, canAddReactions } = props;
  const userId = useSelector(selectCurrentUserId);
  const canAdd = canAddReactions !== false;
  // Needed for users who may not add reactions: the picker is still offered to them if one of the
  // message's reactions is their own.
  const hasOwnReaction = msg.reactions.some(({ key }) => hasReacted(msg.reactions, key, Number(userId)));

  const time = <MessageTimeStatus key="time" msg={msg} showStatus={isOwnMessage} hideStatus={hideStatus} />;
  // Only the floating toolbar has quick reactions. Beside the bubble, reactions are reached
  // through the picker alone.
  const quick = floating && enableReaction && canAdd && (
    <QuickReactions key="quick" msg={msg} onEmojiClick={props.onEmojiClick} />
  );
  const reply = canReplyInThread && (
    <button
      key="reply"
      type="button"
      className={controls.iconButton}
      title={translator.__('chat_reply_in_thread')}
      onClick={props.onReplyInThread}
    >
      <Icon icon={MessagesSquare} />
    </button>
  );
  // With `canAdd` false and no reaction by the user, there is no picker. With `canAdd` false and
  // one own reaction, it is drawn and told through `canAddReactions` that adding isn't allowed.
  const picker = enableReaction && (canAdd || hasOwnReaction) && (
    <ReactionPicker
      key="picker"
      rowId={msg.id}
      reactions={msg.reactions}
      canAddReactions={canAdd}
      open={props.reactionPickerOpen}
      onOpenChange={props.onReactionPickerOpenChange}
      handleEmojiClick={props.onEmojiClick}
    />
  );
  const menu = (
    <MessageMenu
      key="menu"
      entries={props.menuEntries}
      onAction={props.onMenuAction}
      onOpenChange={props.onMenuOpenChange}
    />
  );

  // The parts are placed in arrays, which is why each has a key. Parts that are false or undefined
  // draw nothing.
  if (floating) {
    return <div className={`${styles.tools} ${styles.rail}`}>{[time, quick, reply, picker, menu]}</div>;
  }
  // The two orders mirror each other: the time comes first for the user's own messages and last
  // for those of others.
  return <div className={styles.tools}>{isOwnMessage ? [time, menu, picker, reply] : [reply, picker, menu, time]}</div>;
}

export function MessageHoverToolbar(props: MessageHoverToolbarProps) {
  return props.visible && <Toolbar {...props} />;
}
