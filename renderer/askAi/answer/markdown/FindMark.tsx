import type { ReactNode } from 'react';
import styles from './AnswerMarkdown.module.css';

interface FindMarkProps {
  id: string;
  isActive: boolean;
  children: ReactNode;
}

/** A highlighted part of a match. The find bar uses the IDs to count the matches and to select the next one. */
export const FindMark = ({ id, isActive, children }: FindMarkProps) => (
  <mark data-askai-find-id={id} className={isActive ? styles.activeMark : styles.mark}>
    {children}
  </mark>
);
