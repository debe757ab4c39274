import type { ComponentProps } from 'react';
import styles from './HeaderPill.module.css';

interface HeaderPillProps extends ComponentProps<'button'> {
  /** True when the count is 0, for example because nobody is on shift. The button's dot then has another colour. */
  isNone: boolean;
  /** Replaces the text in a narrow header, because the name of the conversation needs the space. */
  shortText?: string;
}

/** A button in the header of a conversation that also shows a state, for example how many people are on shift. */
export const HeaderPill = ({ isNone, shortText, children, ...button }: HeaderPillProps) => (
  <button type="button" className={styles.pill} data-none={isNone || undefined} {...button}>
    <span className={styles.dot} />
    <span data-short={shortText}>{children}</span>
  </button>
);
