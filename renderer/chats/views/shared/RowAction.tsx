import type { ComponentPropsWithoutRef } from 'react';
import styles from './ViewRow.module.css';

interface RowActionProps extends ComponentPropsWithoutRef<'button'> {
  /** True for the most common action of the row, which is highlighted. */
  isMain?: boolean;
}

/** A button without a border, for a row or a heading. */
export const RowAction = ({ isMain = false, ...button }: RowActionProps) => (
  <button type="button" className={`${styles.action} ${isMain ? styles.main : ''}`} {...button} />
);
