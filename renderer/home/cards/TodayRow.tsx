import type { ReactNode } from 'react';
import styles from './rows.module.css';

interface TodayRowProps {
  rowKey: string;
  name: string;
  tabIndex: 0 | -1;
  lead?: ReactNode;
  children: ReactNode;
  buttons?: ReactNode;
}

/** A row that the arrow keys reach. */
export function TodayRow({ rowKey, name, tabIndex, lead, children, buttons }: TodayRowProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a field set is for the fields of a form
    <div className={styles.row} role="group" aria-label={name} data-roving-row={rowKey} tabIndex={tabIndex}>
      <div className={styles.words}>
        {lead}
        <div className={styles.text}>{children}</div>
      </div>
      {buttons && <div className={styles.buttons}>{buttons}</div>}
    </div>
  );
}
