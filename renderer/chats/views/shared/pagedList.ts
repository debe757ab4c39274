import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { RootState } from '../../../foundation/store/store';

export interface PagedList<Row> {
  status: 'idle' | 'loading' | 'ready' | 'failed';
  rows: Row[];
  loadingMore: boolean;
  error: string | null;
  /**
   * Set when a request that isn't `quiet` fails while the list already has rows: `first` when the first page could not
   * be loaded again, and `more` when the next page could not be loaded.
   */
  readFailed: 'first' | 'more' | null;
}

export interface PageRequest {
  /** True to load the next page. Otherwise, the first page is loaded again. */
  more?: boolean;
  /** True for a background request. Its failure is shown only if the list is empty or the server has given a reason. */
  quiet?: boolean;
}

export interface FailedPage extends PageRequest {
  error: string | null;
}

export const emptyList = { status: 'idle', rows: [], loadingMore: false, error: null, readFailed: null } as const;

export function pageStarted(list: PagedList<unknown>, more = false): void {
  if (more) list.loadingMore = true;
  else list.status = 'loading';
  list.error = null;
}

export function pageLoaded(list: PagedList<unknown>): void {
  list.status = 'ready';
  list.loadingMore = false;
  list.readFailed = null;
}

/** Records that a page could not be loaded. Rows that are already shown stay. */
export function pageFailed(list: PagedList<unknown>, { error, more = false, quiet = false }: FailedPage): void {
  list.loadingMore = false;
  list.error = error;
  if (!more && list.rows.length === 0) {
    list.status = 'failed';
    list.readFailed = null;
    return;
  }
  if (list.status === 'loading') list.status = 'ready';
  if (!quiet) list.readFailed = more ? 'more' : 'first';
}

/** Joins two lists. Rows that are in both are taken from `first`. */
export function joinRows<Row>(first: readonly Row[], others: readonly Row[], idOf: (row: Row) => number): Row[] {
  const known = new Set(first.map(idOf));
  return [...first, ...others.filter((row) => !known.has(idOf(row)))];
}

interface Page<Row> extends Pick<PageRequest, 'more'> {
  pageSize: number;
  idOf: (row: Row) => number;
  /** Returns the number by which the list is sorted. Rows with a higher number come first. */
  placeOf: (row: Row) => number;
}

/**
 * Adds a loaded page to the list. When the first page is loaded again, the older pages stay. Returns true when the list
 * ends with the loaded page.
 */
export function takePage<Row>(list: PagedList<Row>, rows: Row[], page: Page<Row>): boolean {
  const { more, pageSize, idOf, placeOf } = page;
  pageLoaded(list);
  const isWhole = rows.length < pageSize;
  const hasOlderPages = !more && !isWhole && list.rows.length > pageSize;
  const end = Math.min(...rows.map(placeOf));
  if (more) list.rows = joinRows(list.rows, rows, idOf);
  else if (hasOlderPages)
    list.rows = joinRows(
      rows,
      list.rows.filter((row) => placeOf(row) <= end),
      idOf,
    );
  else list.rows = rows;
  return !hasOlderPages;
}

/**
 * Detects outdated responses. Call the returned function before each request. It returns a check for the response,
 * which returns false when the response must be ignored.
 */
export function trackRequests(endOf: (state: RootState) => unknown) {
  let newest = 0;
  return (getState: () => RootState, more: boolean): (() => boolean) => {
    const stillSignedIn = whileSignedIn(getState);
    if (more) {
      const end = endOf(getState());
      return () => stillSignedIn() && endOf(getState()) === end;
    }
    newest += 1;
    const own = newest;
    return () => stillSignedIn() && own === newest;
  };
}
