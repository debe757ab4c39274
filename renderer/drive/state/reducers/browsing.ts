/*
 * Changes which folder, search or list the drive shows, and keeps the loaded listings and their
 * items up to date. Every move takes a snapshot of the place being left and applies one for the
 * place being opened, which also resets the details, the preview and pending requests. Listings
 * are stored by location key, apart from the history, so a place can be shown again without
 * loading. `listStarted` has to come before `pageLoaded` or `listFailed`, as both ignore any
 * request ID but the latest.
 */
import { original, type PayloadAction } from '@reduxjs/toolkit';
import { isSameItem, joinItems } from '../driveItems';
import {
  applySnapshot,
  clearPreview,
  clearRequestError,
  type DriveCrumb,
  type DriveHistoryEntry,
  type DriveItem,
  type DriveItemPage,
  type DriveLocation,
  type DriveState,
  type DriveView,
  driveLocationKey,
  switchDriveView,
  takeSnapshot,
} from '../driveState';
import { type AccountScoped, forCurrentAccount } from '../forCurrentAccount';

const HISTORY_LIMIT = 50;

/**
 * Drops the oldest entry beyond the limit. The forward history is cleared, because it no longer
 * follows from the new place.
 */
const remember = (state: DriveState, place: DriveHistoryEntry) => {
  state.past = [...state.past, place].slice(-HISTORY_LIMIT);
  state.future = [];
};

interface Destination {
  location: DriveLocation;
  crumbs: DriveCrumb[];
  folder?: DriveItem | null;
}

interface LoadedPage extends AccountScoped {
  requestId: string;
  /**
   * The `driveLocationKey` under which the page is stored.
   */
  key: string;
  page: DriveItemPage;
  /**
   * True when `page` contains the whole reloaded listing. It then replaces the old listing instead of being appended.
   */
  replace?: boolean;
  /** True for a listing from the cache on this device. The server's response is still pending. */
  cached?: boolean;
}

export const browsingReducers = {
  navigate(state: DriveState, { payload: { location, crumbs, folder = null } }: PayloadAction<Destination>) {
    // Must be taken before `applySnapshot` overwrites the location, selection and scroll position.
    const left = takeSnapshot(state);
    if (driveLocationKey(location) !== driveLocationKey(state.location)) {
      // A location without a drive isn't added to the history, but leaving it still clears the
      // forward history. Reopening the same location changes neither.
      if (state.location.driveId) remember(state, left);
      else state.future = [];
    }
    const isSearch = location.kind === 'search';
    // Clearing the search returns to the folder or list in which it was started, even after several searches in a row.
    const searchOrigin = isSearch ? (state.location.kind === 'search' ? state.searchOrigin : left) : null;
    applySnapshot(state, { location, crumbs, folder, selected: [], scrollTop: 0, focusedId: null, searchOrigin });
  },
  historyMoved(state: DriveState, { payload: direction }: PayloadAction<'back' | 'forward'>) {
    const [from, to] = direction === 'back' ? (['past', 'future'] as const) : (['future', 'past'] as const);
    // Both lists have their nearest entry at the end. With a past of A and B, going back from C
    // opens B, leaves A in the past and adds C to the future.
    const place = state[from].at(-1);
    if (!place) return;
    state[to] = [...state[to], takeSnapshot(state)];
    state[from] = state[from].slice(0, -1);
    applySnapshot(state, place);
  },
  searchCleared(state: DriveState) {
    const { searchOrigin } = state;
    if (!searchOrigin) return;
    // The search itself goes into the history, so the Back button returns to it.
    remember(state, takeSnapshot(state));
    applySnapshot(state, searchOrigin);
  },
  positionRemembered(
    state: DriveState,
    { payload }: PayloadAction<Partial<Pick<DriveState, 'scrollTop' | 'focusedId'>>>,
  ) {
    // Compares with undefined, because 0 is a valid scroll position and null a valid `focusedId`.
    if (payload.scrollTop !== undefined) state.scrollTop = payload.scrollTop;
    if (payload.focusedId !== undefined) state.focusedId = payload.focusedId;
  },
  viewChanged: (state: DriveState, { payload: view }: PayloadAction<DriveView>) => switchDriveView(state, view),
  listStarted(state: DriveState, { payload: requestId }: PayloadAction<string>) {
    Object.assign(state, { requestId, loading: true, error: null });
  },
  pageLoaded: forCurrentAccount<LoadedPage>((state, { requestId, key, page, replace, cached }) => {
    // Opening a place empties `requestId`, so this also drops responses for a place that the user
    // has left.
    if (requestId !== state.requestId) return;
    const stored = original(state)?.pages[key];
    // Page 1 replaces the stored listing even without `replace`. A later page is stored alone if
    // there is nothing to append it to.
    const isMore = stored && !replace && page.pagination.page > 1;
    // The pagination comes from the new page. Items 1 and 2 followed by 2 and 3 give 1, 2 and 3,
    // and the stored entry for 2 is kept.
    state.pages[key] = isMore ? { ...page, items: joinItems(stored.items, page.items) } : page;
    // `loading` and `requestId` stay as they are, so the server's response to the same request is
    // still accepted.
    if (cached) return;
    const { detail } = state;
    const current = detail && page.items.find((item) => isSameItem(item, detail));
    // The listing's values win, but fields that only the details contain are kept.
    if (current) state.detail = { ...detail, ...current };
    Object.assign(state, { loading: false, locationDenied: false });
    clearRequestError(state, 'items');
  }),
  listFailed(state: DriveState, { payload }: PayloadAction<{ requestId: string; message: string; denied: boolean }>) {
    if (payload.requestId !== state.requestId) return;
    Object.assign(state, { loading: false, error: payload.message });
    if (!payload.denied) return;
    delete state.pages[driveLocationKey(state.location)];
    Object.assign(state, { locationDenied: true, detail: null, selected: [] });
    clearPreview(state);
  },
  selectionChanged(state: DriveState, { payload: ids }: PayloadAction<string[]>) {
    state.selected = ids;
  },
  itemUpdated(state: DriveState, { payload: item }: PayloadAction<DriveItem>) {
    // Searches the original state, because the Immer draft is slow with thousands of items.
    for (const [key, page] of Object.entries(original(state)?.pages ?? {})) {
      // The index also fits the draft, because this action hasn't moved any items. Only the
      // listings that contain the item are changed.
      const index = page.items.findIndex((other) => isSameItem(other, item));
      const shown = state.pages[key];
      if (index >= 0 && shown) shown.items[index] = item;
    }
    if (state.detail && isSameItem(state.detail, item)) state.detail = item;
    if (state.currentFolder && isSameItem(state.currentFolder, item)) state.currentFolder = item;
  },
  /** Removes an item from the current listing, for example after it was moved to the trash. */
  itemRemoved(state: DriveState, { payload: item }: PayloadAction<DriveItem>) {
    // Other stored listings keep the item. If the current location has no listing yet, nothing
    // happens.
    const key = driveLocationKey(state.location);
    const { items = [] } = original(state)?.pages[key] ?? {};
    const shown = state.pages[key];
    if (shown) shown.items = items.filter((other) => !isSameItem(other, item));
  },
};
