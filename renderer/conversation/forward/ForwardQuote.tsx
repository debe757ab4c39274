import { translator } from '../../foundation/text/translator';
import type { ForwardSource } from '../actions/messageActionsSlice';
import styles from './ForwardModal.module.css';

/** What is sent on. */
export function ForwardQuote({ source }: { source: ForwardSource }) {
  const { authorName, preview } = source;
  return (
    <blockquote className={styles.quote}>
      {authorName && (
        <strong dir="auto" title={authorName}>
          {authorName}
        </strong>
      )}
      <span dir="auto">{preview || translator.__('chat_sent_an_attachment')}</span>
    </blockquote>
  );
}
