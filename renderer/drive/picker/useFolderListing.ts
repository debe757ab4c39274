import { useCallback, useEffect, useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import { listPickerFolder } from '../browsing/listPickerFolder';
import { toDriveApiError } from '../service/driveRequest';
import { joinItems } from '../state/driveItems';
import type { DriveItem } from '../state/driveState';

interface Listing {
  items: DriveItem[];
  /** Number of the last page that was loaded, or 0. Each page has 100 items. */
  page: number;
  pages: number;
  isLoading: boolean;
  error: string | null;
}

const initialListing: Listing = { items: [], page: 0, pages: 0, isLoading: true, error: null };

export function useFolderListing(driveId: string, folderId: string | null) {
  const dispatch = useDispatch<AppDispatch>();
  const place = JSON.stringify([driveId, folderId]);
  const [shown, setShown] = useState({ place, listing: initialListing });
  const lastRequest = useRef(0);
  // When another folder is opened, the state still contains the previous listing for a moment. That listing must not be
  // shown.
  const listing = shown.place === place ? shown.listing : initialListing;

  const load = useCallback(
    async (page: number) => {
      lastRequest.current += 1;
      const request = lastRequest.current;
      const change = (next: (last: Listing) => Listing) => {
        if (request !== lastRequest.current) return;
        setShown((last) => ({ place, listing: next(last.place === place ? last.listing : initialListing) }));
      };
      change((last) => ({ ...last, isLoading: true, error: null }));
      try {
        const { items, pagination } = await dispatch(listPickerFolder(driveId, folderId, page));
        change((last) => {
          // If somebody has added files since the previous page was loaded, the next page can begin with items that are
          // already listed.
          const known = joinItems(page === 1 ? [] : last.items, items);
          return { ...initialListing, items: known, page, pages: pagination.total_pages, isLoading: false };
        });
      } catch (failure) {
        change((last) => ({ ...last, isLoading: false, error: toDriveApiError(failure).message }));
      }
    },
    [dispatch, place, driveId, folderId],
  );
  useEffect(() => {
    if (driveId) void load(1);
    return () => {
      lastRequest.current += 1;
    };
  }, [driveId, load]);

  return { ...listing, loadMore: () => load(listing.page + 1) };
}
