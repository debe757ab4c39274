import type { ComponentProps } from 'react';
import styles from './HeaderPill.module.css';

interface HeaderPillProps extends ComponentProps<'button'> {
  /** There is nothing behind it now. */
  isNone: boolean;
}

/** A button in the header of a conversation that tells how something stands. */
export const HeaderPill = ({ isNone, children, ...button }: HeaderPillProps) => (
  <button type="button" className={styles.pill} data-none={isNone || undefined} {...button}>
    <span className={styles.dot} />
    <span>{children}</span>
  </button>
);
