import { RotateCw, Search, Users } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { useDispatch } from 'react-redux';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { DropdownDivider } from '../../foundation/controls/DropdownDivider';
import { Icon } from '../../foundation/controls/Icon';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { SearchField } from '../../foundation/controls/SearchField';
import { Spinner } from '../../foundation/controls/Spinner';
import { useArrowKeys } from '../../foundation/controls/useArrowKeys';
import { useStableRows } from '../../foundation/inputGuard/useStableRows';
import { lateBound } from '../../foundation/lateBound';
import { FoundCount } from '../../foundation/searching/FoundCount';
import { pasteAddress } from '../../foundation/searching/pasteAddress';
import { useFirstByEnter } from '../../foundation/searching/useFirstByEnter';
import type { AppDispatch } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { PEOPLE_PAGE, type PeopleSort } from '../peopleDataSlice';
import styles from './PeoplePanel.module.css';
import { PersonEntry } from './PersonEntry';
import type { usePeoplePaging } from './usePeoplePaging';

const sorts: ReadonlyArray<readonly [PeopleSort, string]> = [
  ['OnlineState', 'sort_by_presence'],
  ['Name', 'sort_by_name'],
  ['LastInteractedAt', 'sort_by_recent_activity'],
];

/** True when `latest` only adds people at the end of the `shown` list. */
const startsWith = (shown: readonly number[], latest: readonly number[]) => shown.every((id, at) => id === latest[at]);

interface PeoplePanelProps {
  /** The company's own word for its employees, for example "Team members". */
  title: string;
  ids: readonly number[];
  sort: PeopleSort;
  isConnected: boolean;
  paging: ReturnType<typeof usePeoplePaging>;
}

function SortMenu({ sort, paging }: Pick<PeoplePanelProps, 'sort' | 'paging'>) {
  return (
    <ActionsDropdown label={translator.__('more_action')} tooltip>
      {sorts.map(([value, label]) => (
        <ActionsDropdownItem
          key={value}
          label={translator.__(label)}
          isOneOfSeveral
          checked={sort === value}
          disabled={paging.search !== ''}
          onClick={() => paging.sortBy(value)}
        />
      ))}
      <DropdownDivider />
      <ActionsDropdownItem
        icon={<Icon icon={RotateCw} size={16} />}
        label={translator.__('reload_word')}
        disabled={paging.isRequesting}
        onClick={paging.reload}
      />
    </ActionsDropdown>
  );
}

function PeopleListPlaceholder({ paging }: Pick<PeoplePanelProps, 'paging'>) {
  if (paging.isLoading) return <ListPlaceholder state="loading" />;
  if (paging.hasFailed) return <ListPlaceholder state="failed" onRetry={paging.reload} />;
  return paging.search ? (
    <ListPlaceholder state="empty" icon={Search} text={translator.__('no_results_found')} />
  ) : null;
}

/** The directory of everyone in the company. A click on a person opens the chat with them. */
export function PeoplePanel(props: PeoplePanelProps) {
  const { title, sort, isConnected, paging } = props;
  const dispatch = useDispatch<AppDispatch>();
  const ids = useStableRows({ latest: props.ids, isStill: startsWith, choice: `${sort} ${paging.search}` });
  const searchInput = useRef<HTMLInputElement>(null);
  const { isTabStop, focusFirst, listProps } = useArrowKeys<HTMLDivElement>({
    keys: ids,
    onReachTop: () => searchInput.current?.focus(),
  });
  useEffect(() => searchInput.current?.focus(), []);
  const { onEnter, isWaiting } = useFirstByEnter({
    query: paging.text,
    leadsAway: true,
    isUpToDate: paging.search === paging.text.trim() && (ids.length > 0 || paging.isSearched),
    take() {
      const [first] = ids;
      // If the user has left the search field while the results were loading, nothing is opened.
      if (first === undefined || document.activeElement !== searchInput.current) return false;
      void dispatch(lateBound.getChatsActions().openChat(first, false));
      return true;
    },
  });
  const leaveSearch = (event: KeyboardEvent) => {
    const isEnter = event.key === 'Enter' && !event.nativeEvent.isComposing;
    if (event.key !== 'ArrowDown' && !isEnter) return;
    event.preventDefault();
    if (!isEnter) return focusFirst();
    onEnter();
    if (isWaiting()) paging.searchNow();
  };
  return (
    // After a click next to the search field or in the menu, a typed name is searched for. It would otherwise be typed
    // into the message field of the open chat, and Enter would send it. Letters that are typed in a `search` element
    // never go to that field.
    // biome-ignore lint/a11y/useKeyWithClickEvents: the search field itself can be reached with Tab
    <search
      className={styles.panel}
      aria-label={title}
      data-testid="people-panel"
      onClick={({ target }) => {
        if (!(target as Element).closest('input, button:not([role^="menuitem"])')) searchInput.current?.focus();
      }}
    >
      <header className={styles.header}>
        <Icon icon={Users} />
        <h1 title={title}>{title}</h1>
        <SortMenu sort={sort} paging={paging} />
      </header>
      <div className={styles.search} onPaste={pasteAddress}>
        <SearchField
          inputRef={searchInput}
          value={paging.text}
          isBusy={paging.isLoading && paging.search !== ''}
          placeholder={fillTemplate('find_named', { label: title })}
          onChange={paging.type}
          onClear={() => {
            paging.clear();
            searchInput.current?.focus();
          }}
          onKeyDown={leaveSearch}
        />
        <FoundCount
          search={paging.search}
          count={paging.isLoading || paging.hasFailed ? null : ids.length}
          hasMore={ids.length >= PEOPLE_PAGE}
        />
      </div>
      {/* The key creates a new element for another sort order or search, so that the list starts at the top. */}
      <div
        key={`${sort} ${paging.search}`}
        className={styles.list}
        data-moving-rows=""
        onScroll={paging.onScroll}
        {...listProps}
      >
        <ul>
          {ids.map((id) => (
            <PersonEntry
              key={id}
              id={id}
              isSearching={paging.search !== ''}
              isConnected={isConnected}
              isTabStop={isTabStop(id)}
            />
          ))}
        </ul>
        {ids.length === 0 && <PeopleListPlaceholder paging={paging} />}
        {ids.length > 0 && paging.isLoading && !paging.search && (
          <div className={styles.more}>
            <Spinner size={20} label={translator.__('please_wait')} />
          </div>
        )}
      </div>
    </search>
  );
}
