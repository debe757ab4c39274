/*
 * Draws the search field and the choice between all captures, videos and screenshots. The
 * component holds neither value itself: it reports changes, and the parent must pass the new
 * `query` and `kind` back. Each change of the text is reported at once through `onQuery`, and a
 * second time through `onSearch` when the user has paused for 300 ms.
 */
import type { RefObject } from 'react';
import { FilterChoice } from '../../foundation/controls/FilterChoice';
import { SearchField } from '../../foundation/controls/SearchField';
import { useTypingPause } from '../../foundation/searching/useTypingPause';
import { translator } from '../../foundation/text/translator';
import type { CloudFilter } from '../../recorder/recorderSlice';
import styles from './ClipsPanel.module.css';

const SEARCH_MS = 300;

export type ClipsKind = CloudFilter['kind'];

const kinds: ReadonlyArray<[ClipsKind, string]> = [
  ['all', 'recorder_chip_all'],
  ['video', 'clips_tab_videos'],
  ['screenshot', 'clips_tab_screenshots'],
];

interface ClipsFiltersProps {
  searchInput: RefObject<HTMLInputElement | null>;
  query: string;
  kind: ClipsKind;
  onQuery: (query: string) => void;
  /**
   * Called with the search text when the user pauses typing. Undefined when the list is filtered on every key press.
   */
  onSearch?: (query: string) => void;
  onKind: (kind: ClipsKind) => void;
}

export function ClipsFilters(props: ClipsFiltersProps) {
  const { searchInput, query, kind, onQuery, onSearch, onKind } = props;
  const atPause = useTypingPause(SEARCH_MS);
  // The clear button also takes this path, with an empty text, so clearing starts a search too.
  const change = (text: string) => {
    onQuery(text);
    // Without `onSearch`, this passes undefined instead of a callback.
    atPause(onSearch && (() => onSearch(text)));
  };
  return (
    <div className={styles.filters}>
      <SearchField
        inputRef={searchInput}
        value={query}
        placeholder={translator.__('recorder_search_placeholder')}
        onChange={change}
        onClear={() => change('')}
      />
      <FilterChoice
        label={translator.__('recorder_kind')}
        choices={kinds.map(([value, label]) => [value, translator.__(label)])}
        value={kind}
        onChange={onKind}
      />
    </div>
  );
}
