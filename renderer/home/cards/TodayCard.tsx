import type { ComponentProps, ReactNode } from 'react';
import styles from './TodayCard.module.css';

interface TodayCardProps extends ComponentProps<'section'> {
  title: string;
  /** Shown at the end of the card's heading, for example a "See all" button. */
  action?: ReactNode;
}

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
