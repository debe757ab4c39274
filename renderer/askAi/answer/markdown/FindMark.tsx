import type { ReactNode } from 'react';
import styles from './AnswerMarkdown.module.css';

interface FindMarkProps {
  id: string;
  isActive: boolean;
  children: ReactNode;
}

/**
 * Highlights text that the find bar has found. A match that continues into bold text consists of several marks with the
 * same ID.
 */
export const FindMark = ({ id, isActive, children }: FindMarkProps) => (
  <mark data-askai-find-id={id} className={isActive ? styles.activeMark : styles.mark}>
    {children}
  </mark>
);
