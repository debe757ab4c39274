import { useEffect, useState } from 'react';
import { draftLength } from '../draftLength';
import type { TypedDraft } from '../TypedDraft';
import styles from './ComposerToolbar.module.css';

/** Delay before the characters are counted, because counting after each letter would slow down typing. */
const COUNT_AFTER_MS = 100;

/** Share of the maximum length above which even a narrow composer shows the number of characters. */
const NEAR_END = 0.9;

interface CharacterCountProps {
  draft: TypedDraft;
  max: number;
}

export function CharacterCount({ draft, max }: CharacterCountProps) {
  const [count, setCount] = useState(() => draftLength(draft.html));
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const countSoon = () => {
      timer ??= setTimeout(() => {
        timer = undefined;
        setCount(draftLength(draft.html));
      }, COUNT_AFTER_MS);
    };
    countSoon();
    const stop = draft.subscribe(countSoon);
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, [draft]);
  const isOver = count > max;
  return (
    <span
      className={`${styles.count} ${styles.characters}`}
      data-near-end={count > max * NEAR_END || undefined}
      data-testid="sendbar-characters"
    >
      <span className={isOver ? styles.over : undefined}>{count}</span>/{max}
    </span>
  );
}
