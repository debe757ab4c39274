import { type KeyboardEvent, useEffect, useMemo, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { HighlightedQueryText } from '../../foundation/controls/HighlightedQueryText';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { translator } from '../../foundation/text/translator';
import { ChipField, type ChipKey, type PersonChip } from './ChipField';
import styles from './PeoplePicker.module.css';
import { SeveralNamesHint } from './SeveralNamesHint';

export interface PickerPerson {
  id: number;
  name: string;
  avatarUrl: string;
  detail?: string;
}

interface PeoplePickerProps {
  /** Of its input. */
  id: string;
  selected: readonly PickerPerson[];
  query: string;
  results: readonly PickerPerson[];
  searching: boolean;
  error: string | null;
  disabled?: boolean;
  onQuery: (query: string) => void;
  onAdd: (person: PickerPerson) => void;
  onRemove?: (person: PickerPerson) => void;
  onRetry?: () => void;
  /** Takes a text that reads like a list of names. */
  onFindAll?: (text: string) => void;
}

function Results({ props, visible }: { props: PeoplePickerProps; visible: readonly PickerPerson[] }) {
  const { query, searching, error, disabled, onAdd, onRetry } = props;
  const isQuiet = !searching && !error;
  const box = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: its height follows them
  useEffect(() => void box.current?.scrollIntoView({ block: 'nearest' }), [visible.length, isQuiet]);
  return (
    <div ref={box} className={styles.results}>
      {visible.map((person) => (
        <button
          key={person.id}
          type="button"
          className={styles.person}
          disabled={disabled}
          data-testid="people-picker-result"
          onClick={() => onAdd(person)}
        >
          <ProfileImageContainer name={person.name || '?'} photo={person.avatarUrl} svgSize={24} />
          <span className={styles.name} dir="auto" title={person.name}>
            {person.name}
            {person.detail && <small>{person.detail}</small>}
          </span>
        </button>
      ))}
      {!searching && error && (
        <p role="alert" className={styles.error}>
          {error}{' '}
          {onRetry && (
            <button type="button" className={controls.link} onClick={onRetry}>
              {translator.__('chat_try_again')}
            </button>
          )}
        </p>
      )}
      {isQuiet && visible.length === 0 && (
        <p role="status">
          <HighlightedQueryText text={translator.__('chat_no_one_found_matching')} value={query.trim()} />
        </p>
      )}
    </div>
  );
}

/** Finds people by their name and gathers them beside its input. Who shows it searches. */
export function PeoplePicker(props: PeoplePickerProps) {
  const { id, selected, query, results, searching, disabled = false, onQuery, onAdd, onRemove, onRetry } = props;
  const { onFindAll } = props;
  const input = useRef<HTMLInputElement>(null);
  const chosen = useMemo(() => new Set(selected.map((person) => person.id)), [selected]);
  const visible = results.filter((person) => !chosen.has(person.id));
  const chips = useMemo(
    () => selected.map(({ id: key, name, avatarUrl }): PersonChip => ({ key, name, photo: avatarUrl })),
    [selected],
  );
  const andFocus =
    <Given extends unknown[]>(act: ((...given: Given) => void) | undefined) =>
    (...given: Given) => {
      act?.(...given);
      input.current?.focus();
    };
  const remove = (key: ChipKey) => {
    const person = selected.find((each) => each.id === key);
    if (person) onRemove?.(person);
  };
  const handleKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    const [first] = visible;
    if (first && query.trim() && !searching && !disabled) onAdd(first);
  };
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
          placeholder={translator.__('chat_add_people_placeholder')}
          aria-label={translator.__('chat_add_people_placeholder')}
          disabled={disabled}
          value={query}
          onChange={({ currentTarget }) => onQuery(currentTarget.value)}
          onKeyDown={handleKey}
        />
      </ChipField>
      {onFindAll && <SeveralNamesHint text={query} onFindAll={onFindAll} />}
      {query.trim() && (
        <Results
          props={{ ...props, onAdd: andFocus(onAdd), onRetry: onRetry && andFocus(onRetry) }}
          visible={visible}
        />
      )}
    </div>
  );
}
