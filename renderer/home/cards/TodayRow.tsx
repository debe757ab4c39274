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

/** A row that can be reached with the arrow keys. */
export function TodayRow({ rowKey, name, tabIndex, lead, children, buttons }: TodayRowProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is only for form fields
    <div className={styles.row} role="group" aria-label={name} data-roving-row={rowKey} tabIndex={tabIndex}>
      <div className={styles.words}>
        {lead}
        <div className={styles.text}>{children}</div>
      </div>
      {buttons && <div className={styles.buttons}>{buttons}</div>}
    </div>
  );
}
