/*
 * Draws one entry in the list of pinned messages, with author, time, text and the name of whoever
 * pinned it. The upper part opens the message by click or key, and the foot may hold a button to
 * unpin it. The row keeps no state: both actions hand the whole item back to the handlers in the
 * context.
 */
import { Pin, PinOff } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { pinnedByLabel } from '../../chats/wording/pinnedLabels';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { formatWhen } from '../../foundation/dates/formatWhen';
import { translator } from '../../foundation/text/translator';
import type { PinnedItem } from '../../server/chatAdapters/records';
import { MarkdownMessageBody } from '../body/markdown/MarkdownMessageBody';
import styles from './PinnedMessagesPanel.module.css';

/**
 * What is the same for all rows of a list, kept apart from the item so that the list can pass it
 * to each row unchanged.
 */
export interface PinnedRowContext {
  domain: string;
  currentUserId: string | number;
  /**
   * Without it the unpin button is left out, not just disabled.
   */
  canUnpin: boolean;
  onOpenLink: (address: string) => void;
  onOpen: (item: PinnedItem) => void;
  onUnpin: (item: PinnedItem) => void;
}

interface PinnedMessageRowProps extends PinnedRowContext {
  item: PinnedItem;
  /** True while the message is being unpinned. */
  isBusy: boolean;
}

export function PinnedMessageRow({ item, isBusy, ...context }: PinnedMessageRowProps) {
  const { message, serverId, pinnedBy } = item;
  const { userName, userImage, createdAt, mentionTags, mentionChannels } = message;
  // The message's own text wins over the item's. If both are empty, the row says that an
  // attachment was sent.
  const text = message.message || item.text;
  // Made from the server id so that it differs from row to row. The unpin button refers to it in
  // `aria-describedby`, which tells a screen reader which message would be unpinned.
  const openerId = `pin-row-open-${serverId}`;
  const openByKey = (event: KeyboardEvent) => {
    // Key presses bubble up from links inside the message. Enter on such a link must follow the
    // link and not open the row, so only keys pressed on the opener itself count.
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
    // Space would otherwise scroll the list, since the browser doesn't treat this element as a
    // real button.
    event.preventDefault();
    context.onOpen(item);
  };
  // The foot stands beside the opener and not inside it, so a click on the unpin button doesn't
  // also open the message.
  return (
    <li className={styles.row} data-testid="pin-row" data-server-id={serverId}>
      {/* biome-ignore lint/a11y/useSemanticElements: a button can't contain the links of a message */}
      <div
        id={openerId}
        role="button"
        tabIndex={0}
        className={styles.opener}
        data-testid="pin-row-open"
        onClick={() => context.onOpen(item)}
        onKeyDown={openByKey}
      >
        <ProfileImageContainer name={userName || '?'} photo={userImage} defaultImage={!userImage} svgSize={28} />
        <div className={styles.content}>
          <div className={styles.head}>
            <b dir="auto" title={userName ?? undefined}>
              {userName}
            </b>
            <time>{formatWhen(createdAt)}</time>
          </div>
          <div className={styles.text} data-testid="pin-row-text">
            {text ? (
              <MarkdownMessageBody
                text={text}
                mentionTags={mentionTags}
                mentionChannels={mentionChannels}
                currentUserId={context.currentUserId}
                domain={context.domain}
                onOpenLink={context.onOpenLink}
              />
            ) : (
              <i>{translator.__('chat_sent_an_attachment')}</i>
            )}
          </div>
        </div>
      </div>
      <div className={styles.foot}>
        <span data-testid="pin-row-by">
          <Icon icon={Pin} size={12} />
          {pinnedByLabel(pinnedBy?.name)}
        </span>
        {context.canUnpin && (
          <button
            type="button"
            className={controls.iconButton}
            title={translator.__('chat_unpin')}
            aria-describedby={openerId}
            disabled={isBusy}
            data-testid="pin-row-unpin"
            onClick={() => context.onUnpin(item)}
          >
            <Icon icon={PinOff} size={16} />
          </button>
        )}
      </div>
    </li>
  );
}
