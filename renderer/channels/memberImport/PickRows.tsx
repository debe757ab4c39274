/*
 * Renders one set of radio buttons for each uncertain line, with its candidates and a last option
 * for none of them. The choices live in the parent as a map from row index to person ID. A click
 * copies that map, changes one entry and reports the copy, and the new `picked` prop then decides
 * which button is checked.
 */
import { useId } from 'react';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { ImportCandidate, ImportRow } from '../../server/chatAdapters/records';
import styles from './MemberImport.module.css';

interface CandidateProps {
  group: string;
  candidate: ImportCandidate;
  isPicked: boolean;
  onPick: () => void;
}

function Candidate({ group, candidate, isPicked, onPick }: CandidateProps) {
  const { name, detail, available, hinted, reason } = candidate;
  // `undefined` makes React omit `data-disabled` for an available person. With `false`, the
  // attribute would be rendered as the text "false", and a style that tests for its presence would
  // still match.
  return (
    <label className={styles.choice} data-disabled={!available || undefined}>
      <input type="radio" name={group} checked={isPicked} disabled={!available} onChange={onPick} />
      <span className={styles.person} dir="auto">
        {name} <small>{detail}</small>
        {hinted && available && <small> · {translator.__('chat_import_matches_list')}</small>}
        {!available && reason && <small className={styles.says}>{reason}</small>}
      </span>
    </label>
  );
}

interface PickRowsProps {
  rows: readonly ImportRow[];
  picked: ReadonlyMap<number, number>;
  onChange: (picked: ReadonlyMap<number, number>) => void;
}

/** Lets the user choose the right person when a line of an imported list has several matches or an uncertain one. */
export function PickRows({ rows, picked, onChange }: PickRowsProps) {
  const id = useId();
  if (rows.length === 0) return null;
  // A null `personId` means none of these and removes the entry, because a row without an entry is
  // what checks that option. With `picked` at {4 → 17}, `pick(4, null)` reports an empty map.
  const pick = (index: number, personId: number | null) => {
    // Changes a copy, since `picked` belongs to the parent and is read-only here.
    const next = new Map(picked);
    if (personId === null) next.delete(index);
    else next.set(index, personId);
    onChange(next);
  };
  return (
    <section>
      <h3>{fillTemplate('chat_import_pick', { count: rows.length })}</h3>
      {rows.map(({ index, given, reason, candidates }) => {
        // Radio buttons with the same name exclude each other, so each row needs its own. The
        // `useId` prefix also separates them from other groups on the page.
        const group = `${id}-${index}`;
        const text = given.name || given.email || given.employeeId;
        return (
          <fieldset key={index} className={styles.pick} data-testid="import-pick">
            <legend dir="auto">
              {fillTemplate('chat_import_quoted', { text })} <small>{reason}</small>
            </legend>
            {candidates.map((candidate) => (
              <Candidate
                key={candidate.id}
                group={group}
                candidate={candidate}
                isPicked={picked.get(index) === candidate.id}
                onPick={() => pick(index, candidate.id)}
              />
            ))}
            <label className={styles.choice}>
              <input type="radio" name={group} checked={!picked.has(index)} onChange={() => pick(index, null)} />
              {translator.__('chat_import_none_of_these')}
            </label>
          </fieldset>
        );
      })}
    </section>
  );
}
