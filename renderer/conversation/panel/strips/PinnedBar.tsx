/*
 * Draws the bar for a room's pinned messages: the count, a preview of the latest one and an arrow.
 * The preview exists in two forms, as plain text for the accessible label and as inline markdown
 * for the eye. Whether the list is open is the caller's state.
 */
import { ChevronRight, Pin } from 'lucide-react';
import { pinnedCountLabel } from '../../../chats/wording/pinnedLabels';
import { Icon } from '../../../foundation/controls/Icon';
import { desanitize } from '../../../foundation/messageText/htmlEntities';
import { markdownToPlainText } from '../../../foundation/messageText/markdownToPlainText';
import { translator } from '../../../foundation/text/translator';
import type { PinnedItem } from '../../../server/chatAdapters/records';
import { MarkdownMessageBody } from '../../body/markdown/MarkdownMessageBody';
import styles from './PinnedBar.module.css';

interface PinnedBarProps {
  count: number;
  latest: PinnedItem | null;
  panelOpen: boolean;
  onToggle: () => void;
}

/**
 * An empty string means that there is nothing to preview. An item whose text comes out empty is
 * described as an attachment if it has one.
 */
function previewOf(latest: PinnedItem | null): string {
  if (!latest) return '';
  const text = markdownToPlainText(desanitize(latest.text));
  return text || (latest.hasAttachments ? translator.__('chat_sent_an_attachment') : '');
}

/** Shows the latest pinned message of a room. A click opens or closes the list of pinned messages. */
export function PinnedBar({ count, latest, panelOpen, onToggle }: PinnedBarProps) {
  // The count alone decides whether the bar appears, even if a latest item is given.
  if (count <= 0) return null;
  const countLabel = pinnedCountLabel(count);
  const preview = previewOf(latest);
  const message = latest?.message;
  // An empty preview is filtered out of the label, so that no separator stands between nothing.
  // The visible text prefers the message's own markdown, then the item's text, and last the
  // preview, which is how the words for an attachment get shown.
  return (
    <button
      type="button"
      className={`pinned-bar ${panelOpen ? 'pinned-bar--open' : ''} ${styles.bar}`}
      data-testid="pinned-bar"
      aria-expanded={panelOpen}
      aria-label={[countLabel, preview, translator.__('chat_pinned_messages')].filter(Boolean).join(' · ')}
      onClick={onToggle}
    >
      <Icon icon={Pin} size={16} />
      <b data-testid="pinned-bar-count">{countLabel}</b>
      {preview && (
        <span className={styles.text} data-testid="pinned-bar-text">
          <MarkdownMessageBody
            inline
            text={message?.message || latest?.text || preview}
            mentionTags={message?.mentionTags}
            mentionChannels={message?.mentionChannels}
          />
        </span>
      )}
      <Icon icon={ChevronRight} size={16} className={styles.arrow} />
    </button>
  );
}
