/*
 * Renders the clear matches as checkboxes, with one more that switches them all. The ticked row
 * indexes belong to the parent, and each change is reported as a new set. The rows are memoised,
 * so they share one `toggle` function that never changes and reads the current props through a
 * ref.
 */
import { memo, useCallback, useRef } from 'react';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { ImportRow } from '../../server/chatAdapters/records';
import styles from './MemberImport.module.css';

/**
 * Ignores upper and lower case but not accents: "ann" equals "Ann", while "Zoe" and "Zoë" differ.
 */
const sameName = new Intl.Collator(undefined, { sensitivity: 'accent' });

interface ReadyRowProps {
  row: ImportRow;
  isTicked: boolean;
  onTick: (index: number) => void;
}

// Memoised, because a list can have hundreds of rows and each click would render all of them.
const ReadyRow = memo(({ row: { index, person, given }, isTicked, onTick }: ReadyRowProps) => {
  const name = person?.name ?? '';
  // A line without a name, for example with just an email address, has nothing to compare and gets
  // no hint.
  const differs = given.name !== '' && sameName.compare(given.name, name) !== 0;
  return (
    <li>
      <label className={styles.choice}>
        <input type="checkbox" checked={isTicked} onChange={() => onTick(index)} />
        <span className={styles.person} dir="auto">
          {name} <small>{person?.detail}</small>
          {differs && (
            <small className={styles.says}>{fillTemplate('chat_import_list_says', { name: given.name })}</small>
          )}
        </span>
      </label>
    </li>
  );
});

interface ReadyRowsProps {
  rows: readonly ImportRow[];
  ticked: ReadonlySet<number>;
  onChange: (ticked: ReadonlySet<number>) => void;
}

/** Lists the people who clearly match a line of the imported list. All are selected at first. */
export function ReadyRows({ rows, ticked, onChange }: ReadyRowsProps) {
  // `toggle` is created once and would otherwise keep the first render's `ticked`, so a second
  // click would undo the first. Listing the props as its dependencies would give every row a new
  // `onTick` and defeat the memoising.
  const latest = useRef({ ticked, onChange });
  latest.current = { ticked, onChange };
  const toggle = useCallback((index: number) => {
    const next = new Set(latest.current.ticked);
    // `delete` returns false if the index wasn't in the set, which means that the click ticks the
    // row.
    if (!next.delete(index)) next.add(index);
    latest.current.onChange(next);
  }, []);
  if (rows.length === 0) return null;
  const areAllTicked = rows.every(({ index }) => ticked.has(index));
  // Starts from the whole set and touches just the rows shown here, so other ticked indexes
  // survive. If 2 of 3 rows are ticked, the first click ticks the third and the next one unticks
  // all.
  const tickAll = () => {
    const next = new Set(ticked);
    for (const { index } of rows) {
      if (areAllTicked) next.delete(index);
      else next.add(index);
    }
    onChange(next);
  };
  return (
    <section>
      <div className={styles.head}>
        <h3>{fillTemplate('chat_import_ready', { count: rows.length })}</h3>
        <label className={styles.choice}>
          <input type="checkbox" checked={areAllTicked} onChange={tickAll} />
          {translator.__('chat_import_select_all')}
        </label>
      </div>
      <ul className={`${styles.rows} ${styles.ready}`}>
        {rows.map((row) => (
          <ReadyRow key={row.index} row={row} isTicked={ticked.has(row.index)} onTick={toggle} />
        ))}
      </ul>
    </section>
  );
}
