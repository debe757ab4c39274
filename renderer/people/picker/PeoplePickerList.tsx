import { type RefObject, useEffect } from 'react';
import { HighlightedQueryText } from '../../foundation/controls/HighlightedQueryText';
import { Spinner } from '../../foundation/controls/Spinner';
import { useArrowKeys } from '../../foundation/controls/useArrowKeys';
import { translator } from '../../foundation/text/translator';
import styles from './PeoplePicker.module.css';
import { PeoplePickerRow, type PickerRow } from './PeoplePickerRow';

interface PeoplePickerListProps<Value> {
  rows: readonly PickerRow<Value>[];
  heading?: string;
  loading?: boolean;
  /** The search text for which nothing was found. */
  notFoundQuery?: string;
  /** Message for a search without results, with a placeholder for the search text. */
  notFoundText?: string;
  /** The search field above the list. The arrow keys move the keyboard focus between the field and the list. */
  inputRef?: RefObject<HTMLInputElement | null>;
  onPick: (value: Value) => void;
}

/** Search results. Tab reaches only one row of the list, and arrow keys move to the others. */
export function PeoplePickerList<Value>(props: PeoplePickerListProps<Value>) {
  const { rows, heading, loading = false, notFoundQuery, notFoundText, inputRef, onPick } = props;
  const { isTabStop, listProps, focusFirst } = useArrowKeys<HTMLUListElement>({
    keys: rows.map(({ key }) => key),
    onReachTop: inputRef && (() => inputRef.current?.focus()),
  });
  useEffect(() => {
    const input = inputRef?.current;
    const enterList = (event: KeyboardEvent) => {
      if (event.key !== 'ArrowDown' || event.isComposing) return;
      event.preventDefault();
      focusFirst();
    };
    input?.addEventListener('keydown', enterList);
    return () => input?.removeEventListener('keydown', enterList);
  });
  const pick = (value: Value) => {
    onPick(value);
    inputRef?.current?.focus();
  };
  return (
    <div className={styles.listBox} aria-busy={loading}>
      {rows.length > 0 && heading && <h3 className={styles.heading}>{heading}</h3>}
      {rows.length === 0 && !loading && notFoundQuery && (
        <p className={styles.empty} role="status">
          <HighlightedQueryText
            text={notFoundText ?? translator.__('chat_no_one_found_matching')}
            value={notFoundQuery}
          />
        </p>
      )}
      <ul className={styles.list} {...listProps}>
        {rows.map((row) => (
          <li key={row.key}>
            <PeoplePickerRow row={row} isTabStop={isTabStop(row.key)} onPick={pick} />
          </li>
        ))}
      </ul>
      {loading && <Spinner size={24} label={translator.__('please_wait')} className={styles.spinner} />}
    </div>
  );
}
