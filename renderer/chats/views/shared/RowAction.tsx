import type { ComponentPropsWithoutRef } from 'react';
import styles from './ViewRow.module.css';

interface RowActionProps extends ComponentPropsWithoutRef<'button'> {
  /** What most people do with the row. */
  isMain?: boolean;
}

/** A button at the end of a row, without a frame of its own. */
export const RowAction = ({ isMain = false, ...button }: RowActionProps) => (
  <button type="button" className={`${styles.action} ${isMain ? styles.main : ''}`} {...button} />
);
