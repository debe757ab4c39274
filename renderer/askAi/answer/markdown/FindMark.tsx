import type { ReactNode } from 'react';
import styles from './AnswerMarkdown.module.css';

interface FindMarkProps {
  id: string;
  isActive: boolean;
  children: ReactNode;
}

/** A piece of a match. The find bar counts the ids and steps through them. */
export const FindMark = ({ id, isActive, children }: FindMarkProps) => (
  <mark data-askai-find-id={id} className={isActive ? styles.activeMark : styles.mark}>
    {children}
  </mark>
);
