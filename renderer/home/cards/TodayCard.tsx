import type { ComponentProps, ReactNode } from 'react';
import styles from './TodayCard.module.css';

interface TodayCardProps extends ComponentProps<'section'> {
  title: string;
  /** At the heading's end, as a way to all of it. */
  action?: ReactNode;
}

/** One part of Today. */
export function TodayCard({ title, action, children, ...section }: TodayCardProps) {
  return (
    <section {...section} className={styles.card} aria-label={title}>
      <header className={styles.head}>
        <h3>{title}</h3>
        {action}
      </header>
      {children}
    </section>
  );
}
