import { translator } from '../../foundation/text/translator';
import styles from './MessageList.module.css';

interface NewMessagesLineProps {
  id?: string;
  testId?: string;
}

/** Stands above the first message that the person hasn't read. */
export function NewMessagesLine({ id, testId }: NewMessagesLineProps) {
  const label = translator.__('new_word');
  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule holds no word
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
