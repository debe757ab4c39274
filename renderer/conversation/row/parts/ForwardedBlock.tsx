/*
 * Draws a forwarded message: the forwarder's comment first, outside the quote, and then a quote
 * with its source, its content, the number of attachments and a link to the original. The parent
 * prepares the content and the comment as finished nodes, and parts without a value are left out.
 */
import { Forward } from 'lucide-react';
import type { ReactNode } from 'react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { translator } from '../../../foundation/text/translator';
import styles from './ForwardedBlock.module.css';

interface ForwardedBlockProps {
  /**
   * May be empty; a general word for "someone" then takes its place.
   */
  authorName: string;
  /** Name or kind of the original room. */
  sourceName: string;
  /** The comment by the person who forwarded the message. */
  note: ReactNode;
  quoted: ReactNode;
  attachmentCount: number;
  /**
   * Without a handler, the link to the original isn't drawn.
   */
  onViewOriginal?: (() => void) | null;
}

/**
 * One attachment has a text of its own, because the template with a number is worded for several.
 * Zero never gets here, as the block leaves the line out.
 */
const attachmentsLine = (count: number): string =>
  count === 1
    ? translator.__('chat_forwarded_one_attachment')
    : fillTemplate('chat_forwarded_n_attachments', { count });

export function ForwardedBlock(props: ForwardedBlockProps) {
  const { sourceName, note, quoted, attachmentCount, onViewOriginal } = props;
  const author = props.authorName || translator.__('chat_forwarded_someone');
  return (
    <>
      {note && <div className={styles.note}>{note}</div>}
      <blockquote className={styles.block} aria-label={fillTemplate('chat_forwarded_message_from', { author })}>
        <div className={styles.source} dir="auto">
          <Icon icon={Forward} size={14} />
          {sourceName
            ? fillTemplate('chat_forwarded_from', { author, source: sourceName })
            : fillTemplate('chat_forwarded_from_author', { author })}
        </div>
        {quoted}
        {attachmentCount > 0 && <div className={styles.source}>{attachmentsLine(attachmentCount)}</div>}
        {onViewOriginal && (
          <button type="button" className={controls.link} onClick={onViewOriginal}>
            {translator.__('chat_view_original')}
          </button>
        )}
      </blockquote>
    </>
  );
}
