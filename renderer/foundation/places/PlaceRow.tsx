import type { ComponentPropsWithRef, ReactNode } from 'react';
import styles from './places.module.css';

interface PlaceRowProps extends Omit<ComponentPropsWithRef<'button'>, 'title' | 'className'> {
  icon?: ReactNode;
  label: string;
  isCurrent?: boolean;
}

/** An entry in the navigation of a feature such as Drive. Its children are shown at the end of the row. */
export const PlaceRow = ({ icon, label, isCurrent = false, children, ...button }: PlaceRowProps) => (
  <button type="button" className={styles.row} title={label} aria-current={isCurrent ? 'page' : undefined} {...button}>
    {icon}
    <span className={styles.label} dir="auto">
      {label}
    </span>
    {children}
  </button>
);

export const PlaceCount = ({ children, title }: { children: ReactNode; title?: string }) => (
  <span className={styles.count} title={title}>
    {children}
  </span>
);
