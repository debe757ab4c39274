import type { ComponentPropsWithRef, ReactNode } from 'react';
import styles from './places.module.css';

interface PlaceRowProps extends Omit<ComponentPropsWithRef<'button'>, 'title' | 'className'> {
  icon?: ReactNode;
  label: string;
  isCurrent?: boolean;
}

/** A place in an app's navigation. What is within stands at its end. */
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
