/*
 * Combines a search field, a chip for the chosen location and a list of matches. Typed text goes
 * through `useTypedSearch` to `loadOnShiftOptionsAsync`, and the matches come back through the
 * store, together with the query they belong to. The parent owns the chosen location; this
 * component only reports changes. Once a location is chosen, the list is hidden until the user
 * types again.
 */
import { MapPin } from 'lucide-react';
import { useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { useFirstByEnter } from '../../foundation/searching/useFirstByEnter';
import { useTypedSearch } from '../../foundation/searching/useTypedSearch';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { IdName } from '../../server/chatAdapters/records';
import { PeopleChipsInput } from '../picker/PeopleChipsInput';
import { PeoplePickerList } from '../picker/PeoplePickerList';
import styles from './OnShift.module.css';
import { loadOnShiftOptionsAsync } from './onShiftFinder';

/**
 * Limits the rows that are rendered. With 60 locations, 50 are listed and the hint to search
 * appears.
 */
const MOST_SHOWN = 50;

const SEARCH_AFTER_MS = 300;

interface OnShiftLocationPickerProps {
  location: IdName | null;
  onChange: (location: IdName | null) => void;
  /** Called when the user presses Enter while a location is chosen and the search field is empty. */
  onEnter: () => void;
}

/** Lets the user search for a location and choose it. Only one location can be chosen. */
export function OnShiftLocationPicker({ location, onChange, onEnter }: OnShiftLocationPickerProps) {
  const dispatch = useDispatch<AppDispatch>();
  const options = useSelector(({ onShift }: RootState) => onShift.finder.options);
  const input = useRef<HTMLInputElement>(null);
  const { query, setQuery, searchNow } = useTypedSearch({
    waitMs: SEARCH_AFTER_MS,
    // Trimmed in the same way as `typed` below; otherwise a trailing space would make the two
    // queries differ and the list would keep loading.
    search: (text) => dispatch(loadOnShiftOptionsAsync(text.trim())),
    none: undefined,
    searchesBlank: true,
  });
  const typed = query.trim();
  // Comparing the queries also covers the wait before a request starts, when the status still
  // describes the previous search.
  const isSearching = options.status === 'loading' || options.query !== typed;
  // A failed load with a blank query is reported by the form in `OnShiftFinderModal`.
  const hasFailed = options.status === 'failed' && typed !== '';
  const rows = options.locations.slice(0, MOST_SHOWN).map((value) => ({
    key: value.id,
    value,
    name: value.name,
    icon: MapPin,
  }));
  // Does nothing if the field is already empty, so a pick from the unfiltered list causes no new
  // search.
  const startOver = () => {
    if (query) searchNow('');
  };
  // Replaces an earlier choice, because the parent holds a single location.
  const pick = (picked: IdName) => {
    onChange(picked);
    startOver();
  };
  const { onEnter: takeFirst } = useFirstByEnter({
    query,
    isUpToDate: !isSearching,
    // Returns false when there is nothing to take. After a failed search the list is hidden, so a
    // row the user can't see must not be chosen.
    take() {
      const [first] = rows;
      if (!first || hasFailed) return false;
      pick(first.value);
      return true;
    },
  });
  // True if the answer was marked as cut short or if the local limit hides rows.
  const hasMore = options.truncated || options.locations.length > MOST_SHOWN;
  return (
    <div>
      <h3 className={styles.label}>{translator.__('chat_on_shift_location')}</h3>
      <PeopleChipsInput
        inputRef={input}
        chips={location ? [{ key: location.id, name: location.name, icon: MapPin }] : []}
        query={query}
        placeholder={translator.__('chat_on_shift_location_placeholder')}
        onQuery={setQuery}
        onClear={startOver}
        onRemove={() => onChange(null)}
        onEnter={location && !typed ? onEnter : takeFirst}
      />
      {hasMore && <p className={styles.help}>{translator.__('chat_on_shift_location_search_help')}</p>}
      {hasFailed && (
        <p className={styles.error} role="alert">
          {options.error ?? translator.__('chat_on_shift_load_failed')}
        </p>
      )}
      {!hasFailed && (!location || typed) && (
        <div className={styles.locations}>
          <PeoplePickerList
            rows={rows}
            inputRef={input}
            loading={isSearching}
            notFoundQuery={isSearching ? undefined : typed}
            notFoundText={translator.__('chat_no_locations_matching')}
            onPick={pick}
          />
        </div>
      )}
    </div>
  );
}
