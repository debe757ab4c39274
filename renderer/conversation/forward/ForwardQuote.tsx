import { Image, Video } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import { translator } from '../../foundation/text/translator';
import styles from './ForwardModal.module.css';
import type { ForwardSource } from './forwardState';

/** What is sent on. */
export function ForwardQuote({ source }: { source: ForwardSource }) {
  if (source.kind) {
    const { media, title } = source;
    const kind = media === 'video' ? 'recorder_send_to_chat_kind_video' : 'recorder_send_to_chat_kind_screenshot';
    return (
      <blockquote className={styles.quote}>
        <strong className={styles.quoteKind}>
          <Icon icon={media === 'video' ? Video : Image} size={16} />
          {translator.__(kind)}
        </strong>
        <span dir="auto">{title}</span>
      </blockquote>
    );
  }
  const { authorName, preview } = source;
  return (
    <blockquote className={styles.quote}>
      {authorName && (
        <strong dir="auto" title={authorName}>
          {authorName}
        </strong>
      )}
      <span dir="auto">{markdownToPlainText(preview) || translator.__('chat_sent_an_attachment')}</span>
    </blockquote>
  );
}
