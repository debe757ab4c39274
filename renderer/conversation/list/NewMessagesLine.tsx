import { translator } from '../../foundation/text/translator';
import styles from './MessageList.module.css';

interface NewMessagesLineProps {
  id?: string;
  testId?: string;
}

/** Marks the first unread message. */
export function NewMessagesLine({ id, testId }: NewMessagesLineProps) {
  const label = translator.__('new_word');
  return (
    // biome-ignore lint/a11y/useSemanticElements: an <hr> can't contain text
    <div
      id={id}
      className={styles.newLine}
      role="separator"
      aria-label={label}
      data-testid={testId}
      data-new-line="true"
    >
      <span>{label}</span>
    </div>
  );
}
