import { useEffect, useRef } from 'react';
import styles from './MomentList.module.css';
import { formatRecordingTime } from './watchedTime';

export interface Moment {
  /** Start of the chapter or sentence, in seconds. */
  start: number;
  text: string;
}

interface MomentListProps {
  moments: readonly Moment[];
  current?: Moment;
  /** Called when the user clicks a chapter or sentence. Missing while the recording can't be played. */
  onChoose?: (seconds: number) => void;
}

/** Lists the chapters or the spoken sentences of a recording. A click jumps to that part of the recording. */
export function MomentList({ moments, current, onChoose }: MomentListProps) {
  const list = useRef<HTMLOListElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls only when another moment is playing
  useEffect(() => {
    const row = list.current?.querySelector<HTMLElement>('[aria-current]');
    const box = list.current?.parentElement;
    if (!row || !box) return;
    const [top, bottom] = [row.offsetTop - box.offsetTop, row.offsetTop - box.offsetTop + row.offsetHeight];
    if (top < box.scrollTop || bottom > box.scrollTop + box.clientHeight) box.scrollTop = top - box.clientHeight / 3;
  }, [current]);
  return (
    <ol ref={list} className={styles.list}>
      {moments.map((moment) => (
        <li key={`${moment.start} ${moment.text}`}>
          <button
            type="button"
            disabled={!onChoose}
            aria-current={moment === current || undefined}
            onClick={() => onChoose?.(moment.start)}
          >
            <time>{formatRecordingTime(moment.start)}</time>
            <span dir="auto">{moment.text}</span>
          </button>
        </li>
      ))}
    </ol>
  );
}
