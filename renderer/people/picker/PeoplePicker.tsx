/*
 * Joins a chip field, a match list and the messages for a failed or empty search into one
 * controlled picker. The parent owns the query, the results and the selection, and this component
 * only derives what to show from them and reports changes through callbacks. Text goes out through
 * `onQuery`, the results come back as props, and a chosen match goes to `onAdd`.
 */
import { useMemo, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { HighlightedQueryText } from '../../foundation/controls/HighlightedQueryText';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { firstUnselected } from '../../foundation/searching/firstUnselected';
import { MatchList } from '../../foundation/searching/MatchList';
import { useMatches } from '../../foundation/searching/useMatches';
import { translator } from '../../foundation/text/translator';
import { ChipField, type ChipKey, type PersonChip } from './ChipField';
import styles from './PeoplePicker.module.css';
import { SeveralNamesHint } from './SeveralNamesHint';

export interface PickerPerson {
  id: number;
  name: string;
  email?: string;
  avatarUrl: string;
  detail?: string;
}

interface PeoplePickerProps {
  /** ID of the input element. */
  id: string;
  /**
   * Pass a new array for each change. The chips and the set of chosen IDs are computed again only
   * when the array itself is a different one.
   */
  selected: readonly PickerPerson[];
  query: string;
  /**
   * May still include chosen people, because they are filtered out here.
   */
  results: readonly PickerPerson[];
  searching: boolean;
  /**
   * Shown only when there is text and no search is running. It takes the place of the "no results"
   * text.
   */
  error: string | null;
  disabled?: boolean;
  onQuery: (query: string) => void;
  onAdd: (person: PickerPerson) => void;
  onRemove?: (person: PickerPerson) => void;
  /**
   * Without this callback, the error appears without a button to try again.
   */
  onRetry?: () => void;
  /**
   * Called when the user wants to search for all names in the text together. Only offered if the text looks like a list
   * of names.
   */
  onFindAll?: (text: string) => void;
}

/** Scrolls an error or the "no results" text into view, because it can be outside the visible part of a dialog. */
const bringIntoView = (element: HTMLElement | null) => element?.scrollIntoView?.({ block: 'nearest' });

/** Lets the user find people by name, and shows the chosen ones. The parent component runs the search. */
export function PeoplePicker(props: PeoplePickerProps) {
  const { id, selected, query, results, searching, error, disabled = false } = props;
  const { onQuery, onAdd, onRemove, onRetry, onFindAll } = props;
  const input = useRef<HTMLInputElement>(null);
  const chosen = useMemo(() => new Set(selected.map((person) => person.id)), [selected]);
  // Text of only spaces counts as no search, so neither matches nor messages appear for it.
  const typed = query.trim();
  const isChosen = (person: PickerPerson) => chosen.has(person.id);
  // Without text, or while disabled, results left from an earlier search stay hidden.
  const visible = typed && !disabled ? results.filter((person) => !isChosen(person)) : [];
  // Positions count in the filtered list. If the results are Ann, who is chosen, and Ben, then
  // `matches` holds only Ben at position 0, while `hasChosen` is true because one result was left
  // out.
  const { text, onText, fieldProps, listProps } = useMatches({
    query,
    onQuery,
    isSearching: searching,
    hasChosen: visible.length < results.length,
    first: firstUnselected(results, query, isChosen) ? 0 : -1,
    matches: visible.map((person) => ({
      key: person.id,
      name: person.name,
      detail: person.detail,
      picture: <ProfileImageContainer name={person.name || '?'} photo={person.avatarUrl} svgSize={24} />,
      take: () => onAdd(person),
    })),
  });
  // Keeps the same array while the user types, so that the memoised chips are not rendered again
  // for each letter.
  const chips = useMemo(
    () => selected.map(({ id: key, name, avatarUrl }): PersonChip => ({ key, name, photo: avatarUrl })),
    [selected],
  );
  // A chip knows only its key, which is the person's ID, so the full record is looked up for the
  // parent.
  const remove = (key: ChipKey) => {
    const person = selected.find((each) => each.id === key);
    if (person) onRemove?.(person);
  };
  const label = translator.__('chat_add_people_placeholder');
  return (
    <div className={styles.picker}>
      <ChipField chips={chips} disabled={disabled} onRemove={remove}>
        <input
          ref={input}
          id={id}
          type="text"
          dir="auto"
          autoComplete="off"
          spellCheck={false}
          placeholder={label}
          aria-label={label}
          disabled={disabled}
          value={text}
          onChange={({ currentTarget }) => onText(currentTarget.value)}
          {...fieldProps}
        />
      </ChipField>
      {onFindAll && <SeveralNamesHint text={query} onFindAll={onFindAll} />}
      <MatchList {...listProps} label={label} />
      {typed && !searching && error && (
        <p ref={bringIntoView} role="alert" className={styles.error}>
          {error}{' '}
          {onRetry && (
            <button
              type="button"
              className={controls.link}
              onClick={() => {
                onRetry();
                // The button disappears as soon as a new search starts, and the keyboard focus
                // would be lost with it.
                input.current?.focus();
              }}
            >
              {translator.__('chat_try_again')}
            </button>
          )}
        </p>
      )}
      {typed && !searching && !error && visible.length === 0 && (
        <p ref={bringIntoView} role="status" className={styles.empty}>
          <HighlightedQueryText text={translator.__('chat_no_one_found_matching')} value={typed} />
        </p>
      )}
    </div>
  );
}
