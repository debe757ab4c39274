import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { RootState } from '../../../foundation/store/store';

/** A list that is read one page after the other. */
export interface PagedList<Row> {
  status: 'idle' | 'loading' | 'ready' | 'failed';
  rows: Row[];
  loadingMore: boolean;
  error: string | null;
  /** A reading failed while rows are shown: they may be out of date, or end too early. */
  readFailed: 'first' | 'more' | null;
}

export interface PageRequest {
  /** The page after the last one; else the first. */
  more?: boolean;
  /** Nobody asked for it, so nobody is told when it fails. */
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

/** What is shown stays. */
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

/** The first rows, and behind them those of the others that aren't among them. */
export function joinRows<Row>(first: readonly Row[], others: readonly Row[], idOf: (row: Row) => number): Row[] {
  const known = new Set(first.map(idOf));
  return [...first, ...others.filter((row) => !known.has(idOf(row)))];
}

interface Page<Row> extends Pick<PageRequest, 'more'> {
  /** How many rows the first page has. */
  pageSize: number;
  idOf: (row: Row) => number;
  /** By what the list is ordered, the highest first. */
  placeOf: (row: Row) => number;
}

/**
 * Takes a page in. When the first is read again, older ones that somebody has opened stay: then it isn't the list's end.
 * A row that should stand among the new ones and doesn't is gone.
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
 * Tells which answers still count: of a list's first page the one asked for last, of a further page those that go on where
 * the list still ends, and none after the sign-out.
 */
export function answersThatCount(endOf: (state: RootState) => unknown) {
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
