import { type UIEvent, useDeferredValue, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { useTypingPause } from '../../foundation/searching/useTypingPause';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { debounce } from '../../foundation/utils/timing';
import { getAllChatUserDataAsync, getSolrLookaheadSearchAsync } from '../loadPeople';
import { PEOPLE_PAGE, type PeopleSort, setPeopleIds, setsortPeoplePanel } from '../peopleDataSlice';
import { findKnownPeople } from './findKnownPeople';

const SCROLL_REST_MS = 200;
const TYPING_REST_MS = 1000;
const NEAR_END_PX = 400;

interface PageRequest {
  search?: string;
  offset?: number;
  sort?: PeopleSort;
}

/** Loads the directory page by page while the user scrolls, and searches it while they type. */
export function usePeoplePaging() {
  const dispatch = useDispatch<AppDispatch>();
  const store = useStore<RootState>();
  const [text, setText] = useState('');
  /** The search text that `peopleIds` belongs to. Empty for the whole directory. */
  const [loadedSearch, setLoadedSearch] = useState('');
  /** A copy of the whole directory, because search results replace it in the store. */
  const [directory, setDirectory] = useState<readonly number[]>([]);
  const [hasFailed, setFailed] = useState(false);
  /** True when the user has changed the text and the search has not started yet. */
  const [isTyping, setTyping] = useState(false);
  const isLoading = useSelector((state: RootState) => state.peopleData.inProgress);
  const lastOffset = useRef(0);
  // Deferred, so that the typed letter appears before the list is filtered.
  const search = useDeferredValue(text).trim();

  const load = async ({ search: wanted = '', offset = 0, sort }: PageRequest = {}) => {
    const { navigation, peopleData } = store.getState();
    setTyping(false);
    setFailed(!navigation.isOnline);
    if (!navigation.isOnline) return;
    if (wanted && !loadedSearch) setDirectory(peopleData.peopleIds);
    const request = wanted
      ? getSolrLookaheadSearchAsync(wanted)
      : getAllChatUserDataAsync('', PEOPLE_PAGE, offset, sort);
    const outcome = await dispatch(request);
    if (outcome === 'dropped') return;
    setFailed(outcome === 'failed');
    if (outcome === 'failed') return;
    lastOffset.current = offset;
    setLoadedSearch(wanted);
  };
  const loadLatest = useEffectEvent(load);
  const loadNext = useEffectEvent((list: HTMLElement) => {
    const { inProgress, stopPagination } = store.getState().peopleData;
    const isNearEnd = list.scrollTop >= list.scrollHeight - list.clientHeight - NEAR_END_PX;
    if (search || loadedSearch || inProgress || stopPagination || !isNearEnd) return;
    void load({ offset: lastOffset.current + PEOPLE_PAGE });
  });
  /**
   * Restores the whole directory when the panel is closed during a search. The saved copy is used because the server
   * may be unreachable.
   */
  const leaveSearch = useEffectEvent(() => {
    if (loadedSearch) dispatch(setPeopleIds([...directory]));
    if (text !== '') void dispatch(getAllChatUserDataAsync());
  });
  const afterTyping = useTypingPause(TYPING_REST_MS);
  const [afterScrolling] = useState(() => debounce((run: () => void) => run(), SCROLL_REST_MS));

  useEffect(() => {
    void loadLatest();
    return () => {
      afterScrolling(() => {});
      leaveSearch();
    };
  }, [afterScrolling]);

  const known = useMemo(
    () => (search ? findKnownPeople(store.getState().peopleData.peopleById, search) : []),
    [store, search],
  );
  /**
   * Returns the IDs of the people to show. `listed` contains the IDs from the store, which may still belong to an
   * earlier search text.
   */
  const listFor = (listed: readonly number[]): readonly number[] => {
    if (search !== loadedSearch) return search ? known : directory;
    if (!search) return listed;
    // People who were already shown stay at the top when the server's results arrive. If the results fill a page, people
    // who are missing there stay too, because the server may have found more than it has sent.
    const found = new Set(listed);
    const isShown = (id: number) => listed.length >= PEOPLE_PAGE || found.has(id);
    return [...new Set([...known.filter(isShown), ...listed])];
  };
  return {
    text,
    search,
    listFor,
    isLoading: isLoading || isTyping,
    isRequesting: isLoading,
    /** True when the list contains the server's results for `search`. */
    isSearched: search === loadedSearch,
    hasFailed,
    type(typed: string) {
      setText(typed);
      setTyping(true);
      afterTyping(() => loadLatest({ search: typed.trim() }));
    },
    /** Searches without waiting for a pause in typing. */
    searchNow() {
      afterTyping();
      void load({ search: text.trim() });
    },
    clear() {
      setText('');
      afterTyping();
      void load();
    },
    reload: () => void load({ search }),
    sortBy(sort: PeopleSort) {
      dispatch(setsortPeoplePanel(sort));
      void load({ sort });
    },
    onScroll({ currentTarget }: UIEvent<HTMLElement>) {
      afterScrolling(() => loadNext(currentTarget));
    },
  };
}
