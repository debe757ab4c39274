/*
 * Shows the outcome of looking up a list and lets the user adjust who gets added. The rows are
 * split by status: clear matches go to `ReadyRows`, uncertain ones to `PickRows`, and the rest to
 * two `LeftOutRows` with reasons. The component keeps no state of its own. Each change builds a
 * new selection from the current one and passes it to `onChange`, so the parent must hand the new
 * selection back for the screen to change.
 */
import { useId } from 'react';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { ImportRow, ImportRowStatus, MemberImportPreview } from '../../server/chatAdapters/records';
import { type ImportChoicesProps, ImportExtras } from './ImportExtras';
import { rowsOfImportList, selectionForImportList } from './importSelection';
import { LeftOutRows } from './LeftOutRows';
import styles from './MemberImport.module.css';
import { PickRows } from './PickRows';
import { ReadyRows } from './ReadyRows';

function summaryOf({ list, counts }: MemberImportPreview): string {
  const { found: count } = counts;
  const { copiedFrom: name } = list;
  // The wording depends on whether the list was copied from a room, and both cases have a singular
  // and a plural key. With `found` at 1 and no room name, the key is `chat_import_people_one`.
  const [one, many] = name
    ? ['chat_import_copied_one', 'chat_import_copied_n']
    : ['chat_import_people_one', 'chat_import_people_n'];
  // Empty parts are dropped before joining, so a list without a name or source leaves no stray
  // separator.
  return [list.name, fillTemplate(count === 1 ? one : many, { count, name }), list.source].filter(Boolean).join(' · ');
}

function truncation({ truncated, list, counts, maxPeople: max }: MemberImportPreview): string | null {
  if (!truncated) return null;
  const { found } = counts;
  return list.copiedFrom
    ? fillTemplate('chat_import_copied_truncated', { name: list.copiedFrom, found, max })
    : fillTemplate('chat_import_truncated', { found, max });
}

function Lists({ review, selection, onChange }: ImportChoicesProps) {
  const group = useId();
  // A choice between lists makes sense from two upwards. The return must stay below `useId`,
  // because hooks have to run in the same order on every render.
  if (review.lists.length < 2) return null;
  // The empty name stands for all lists, as in `selection.list`, where it turns off the filter in
  // `rowsOfImportList`.
  const options = [
    { name: '', label: translator.__('chat_import_lists_all') },
    ...review.lists.map(({ name, count }) => ({
      name,
      label: fillTemplate('chat_import_list_option', { name, count }),
    })),
  ];
  return (
    <fieldset className={styles.pick}>
      <legend>{fillTemplate('chat_import_lists_legend', { count: review.lists.length })}</legend>
      {options.map(({ name, label }) => (
        <label key={name} className={styles.choice}>
          <input
            type="radio"
            name={group}
            checked={selection.list === name}
            onChange={() => onChange(selectionForImportList(review, selection, name))}
          />
          <span dir="auto">{label}</span>
        </label>
      ))}
    </fieldset>
  );
}

/**
 * Keeps the order name, email, employee ID and skips empty ones. A row without a name therefore
 * yields its email first.
 */
const givenParts = ({ given: { name, email, employeeId } }: ImportRow) => [name, email, employeeId].filter(Boolean);

/** Shows who was found for an imported list, which lines don't clearly match one person, and who can't be added. */
export function MemberReviewList(props: ImportChoicesProps) {
  const { review, selection, onChange } = props;
  // The chosen list limits the ready and uncertain rows. The two groups of left-out people below
  // use `review.rows` instead, so they stay complete whichever list is selected.
  const shown = rowsOfImportList(review, selection.list);
  const withStatus = (rows: readonly ImportRow[], status: ImportRowStatus) =>
    rows.filter((row) => row.status === status);
  const warning = truncation(review);
  const { duplicates } = review.counts;
  // Two parts are enough to recognise a line: name and email if both are given, or email and
  // employee ID if the name is empty.
  const notFound = withStatus(review.rows, 'not_found').map((row) => ({
    key: row.index,
    text: givenParts(row).slice(0, 2).join(' · '),
    reason: row.reason,
  }));
  // Prefers the name of the matched person, and falls back to what the list says if there is none.
  const unavailable = withStatus(review.rows, 'unavailable').map((row) => ({
    key: row.index,
    text: row.person?.name || row.given.name || row.given.email,
    reason: row.reason,
  }));
  return (
    <div className={styles.review} data-testid="import-review">
      <p dir="auto">{summaryOf(review)}</p>
      {warning && <p className={styles.warning}>{warning}</p>}
      {duplicates > 0 && <p className={styles.note}>{fillTemplate('chat_import_duplicates', { count: duplicates })}</p>}
      <Lists {...props} />
      <ReadyRows
        rows={withStatus(shown, 'ready')}
        ticked={selection.ticked}
        onChange={(ticked) => onChange({ ...selection, ticked })}
      />
      <PickRows
        rows={withStatus(shown, 'pick')}
        picked={selection.picked}
        onChange={(picked) => onChange({ ...selection, picked })}
      />
      <LeftOutRows title="chat_import_not_found" rows={notFound} />
      <LeftOutRows title="chat_import_unavailable" rows={unavailable} />
      <ImportExtras {...props} />
    </div>
  );
}
