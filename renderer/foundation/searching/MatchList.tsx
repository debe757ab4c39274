import { type MouseEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { afterPaint } from '../afterPaint';
import { UNSEEN_MS } from '../inputGuard/movedRows';
import styles from './MatchList.module.css';
import type { Match, useMatches } from './useMatches';

type ListProps = ReturnType<typeof useMatches>['listProps'];

interface RowProps {
  id: string;
  match: Match;
  isMarked: boolean;
  onMark: (key: Match['key']) => void;
  onClick: (event: MouseEvent) => void;
}

function Row({ id, match, isMarked, onMark, onClick }: RowProps) {
  const { key, name, detail, picture, end, isChosen = isMarked, isDisabled } = match;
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
      onClick={onClick}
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

/**
 * Returns a function that finds the match that the user meant when they clicked the row at `place`. If new results have
 * just replaced the old ones, this is the match that was there before, unless the new results don't contain it.
 */
function useClickedMatch(matches: readonly Match[]) {
  const keys = matches.map(({ key }) => key);
  const before = useRef({ keys, until: 0 });
  // biome-ignore lint/correctness/useExhaustiveDependencies: stores the previous order when the order changes
  useLayoutEffect(
    () => () => {
      const shown = { keys, until: Number.POSITIVE_INFINITY };
      before.current = shown;
      afterPaint(() => {
        shown.until = performance.now() + UNSEEN_MS;
      });
    },
    [keys.join('\n')],
  );
  return (place: number, { detail, timeStamp }: MouseEvent): Match | undefined => {
    const shown = before.current;
    // Clicks by a screen reader have `detail` 0. They don't depend on the position.
    const isUnseen = detail > 0 && timeStamp < shown.until;
    return (isUnseen && matches.find(({ key }) => key === shown.keys[place])) || matches[place];
  };
}

interface MatchListProps extends ListProps {
  label: string;
  takesSeveral?: boolean;
}

/** Shows the results of a search field. `useMatches` returns all props except `label` and `takesSeveral`. */
export function MatchList({ id, label, takesSeveral, matches, marked, idOf, onMark }: MatchListProps) {
  const list = useRef<HTMLDivElement>(null);
  const clickedMatch = useClickedMatch(matches);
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
      // Keeps the focus in the search field, also while the user drags the scroll bar.
      onMouseDown={(event) => event.preventDefault()}
    >
      {matches.map((match, place) => (
        <Row
          key={match.key}
          id={idOf(match)}
          match={match}
          isMarked={match === marked}
          onMark={onMark}
          onClick={(event) => {
            // The second click of a double click would deselect the match.
            if (takesSeveral && event.detail > 1) return;
            const clicked = clickedMatch(place, event);
            if (!clicked || clicked.isDisabled) return;
            clicked.take();
            // Otherwise, Enter after the click would deselect the match.
            if (takesSeveral) onMark(clicked.key, true);
            // Selects the text in the search field, so that the next name that the user types replaces it.
            const field = document.activeElement;
            if (takesSeveral && field?.getAttribute('aria-controls') === id) (field as HTMLInputElement).select();
          }}
        />
      ))}
    </div>
  );
}
