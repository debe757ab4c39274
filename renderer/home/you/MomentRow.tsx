/*
 * Lays out one row of the card: the lead, then the text with an optional quote and button below
 * it.
 */
import type { ReactNode } from 'react';
import styles from './you.module.css';

interface MomentRowProps {
  lead: ReactNode;
  children: ReactNode;
  note?: string | null;
  button?: ReactNode;
}

/**
 * `children` are put in a paragraph, so pass text or inline elements.
 */
export function MomentRow({ lead, children, note, button }: MomentRowProps) {
  return (
    <div className={styles.moment}>
      {lead}
      <div className={styles.text}>
        <p>{children}</p>
        {note && <p className={styles.quote}>{note}</p>}
        {button}
      </div>
    </div>
  );
}
