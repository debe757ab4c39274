import { useEffect, useRef } from 'react';
import styles from './MatchList.module.css';
import type { Match, useMatches } from './useMatches';

type ListProps = ReturnType<typeof useMatches>['listProps'];

interface RowProps {
  id: string;
  match: Match;
  isMarked: boolean;
  onMark: (key: Match['key']) => void;
}

function Row({ id, match, isMarked, onMark }: RowProps) {
  const { key, name, detail, picture, end, isChosen = isMarked, isDisabled, take } = match;
  const row = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isMarked) row.current?.scrollIntoView?.({ block: 'nearest' });
  }, [isMarked]);
  return (
    // biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useKeyWithClickEvents: the search field has the focus and handles the keys
    <div
      ref={row}
      id={id}
      role="option"
      aria-selected={isChosen}
      aria-disabled={isDisabled}
      className={`${styles.match} ${isMarked ? styles.marked : ''}`}
      data-testid="match"
      // Browsers also send `mousemove` when the list moves below a resting pointer. Only a real movement marks a match.
      onMouseMove={({ movementX, movementY }) => !isMarked && (movementX || movementY) && onMark(key)}
      // Keeps the focus in the search field.
      onMouseDown={(event) => event.preventDefault()}
      onClick={isDisabled ? undefined : take}
    >
      {picture}
      <span className={styles.lines} title={(isDisabled && detail) || name}>
        <span dir="auto">{name}</span>
        {detail && <small>{detail}</small>}
      </span>
      {end}
    </div>
  );
}

interface MatchListProps extends ListProps {
  label: string;
  takesSeveral?: boolean;
}

/** Shows the results of a search field. `useMatches` returns all props except `label` and `takesSeveral`. */
export function MatchList({ id, label, takesSeveral, matches, marked, idOf, onMark }: MatchListProps) {
  const list = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a longer list may not fit below the field
  useEffect(() => void list.current?.scrollIntoView?.({ block: 'nearest' }), [matches.length]);
  if (!matches.length) return null;
  return (
    <div
      ref={list}
      id={id}
      role="listbox"
      aria-label={label}
      aria-multiselectable={takesSeveral}
      className={styles.list}
    >
      {matches.map((match) => (
        <Row key={match.key} id={idOf(match)} match={match} isMarked={match === marked} onMark={onMark} />
      ))}
    </div>
  );
}
