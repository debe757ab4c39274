/*
 * Shows a placeholder card while content loads: `rows` blank lines for the eye, and a hidden
 * loading text that the status role lets screen readers announce.
 */
import { VisuallyHidden } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import styles from './TodaySkeleton.module.css';

export function TodaySkeleton({ rows = 3 }: { rows?: number }) {
  return (
    <div className={styles.card} role="status">
      <VisuallyHidden>{translator.__('ai_notepad_loading')}</VisuallyHidden>
      <span className={styles.heading} />
      {Array.from({ length: rows }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: all rows are equal
        <span key={row} className={styles.row}>
          <span />
          <span />
        </span>
      ))}
    </div>
  );
}
