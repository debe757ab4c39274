import { useEffect, useMemo, useRef } from 'react';
import { useDispatch } from 'react-redux';
import type { AppDispatch, AppThunk } from '../../foundation/store/store';
import { fetchDriveItem, loadDrivePreviewAsync, openDriveItemAsync } from '../browsing/driveDetails';
import { beginDriveWork } from '../state/beginDriveWork';
import { isSameItem } from '../state/driveItems';
import { isBeingScanned } from '../state/driveRules';
import { selectDrivePage } from '../state/driveSelectors';
import { driveActions } from '../state/driveSlice';
import type { DriveItem } from '../state/driveState';
import { driveText } from '../text/driveText';
import { canPreview } from './previewFilesOf';

const focus = (element: Element | null): boolean => {
  if (!(element instanceof HTMLElement) || !element.isConnected) return false;
  element.focus({ preventScroll: true });
  return true;
};
const heading = () => document.getElementById('drive-details-heading');
const rowPart = (mark: 'data-drive-name' | 'data-drive-menu', id: string) =>
  document.querySelector(`[${mark}="${CSS.escape(id)}"]`);

/**
 * Focuses the element that has opened the details. If it no longer exists, focuses the row of the item, or another row
 * if the list no longer contains the item.
 */
export const returnFocus = (opener: Element | null, itemId = '') =>
  focus(opener) ||
  focus(rowPart('data-drive-name', itemId)) ||
  focus(document.querySelector('[data-drive-name][tabindex="0"]'));

export const menuButtonOf = ({ id }: DriveItem): Element | null => rowPart('data-drive-menu', id);

/**
 * Opens the preview of a file and loads its latest details. If the file can no longer be previewed, the preview shows
 * an error.
 */
const openPreviewAsync =
  (item: DriveItem, reveal: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { isCurrent } = beginDriveWork(getState);
    const requestId = await dispatch(openDriveItemAsync(item, { reveal, preview: true }));
    const { drive, navigation } = getState();
    const { detail, detailRequest, previewOpen, previewError } = drive;
    const isAwaited = isCurrent() && detailRequest === requestId && previewOpen && previewError === null;
    if (!isAwaited || !detail || !isSameItem(detail, item)) return;
    dispatch(driveActions.itemUpdated(detail));
    if (canPreview(detail) && navigation.isOnline !== false) await dispatch(loadDrivePreviewAsync());
    else dispatch(driveActions.detailFailed({ requestId, message: driveText('action_unavailable') }));
  };

/** Updates the shown file when its malware scan has finished, and loads its preview if it is open. */
export const updateScannedItemAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { detail, detailLoading } = getState().drive;
  if (!detail || detailLoading) return;
  const fresh = await dispatch(fetchDriveItem(detail.drive_id, detail.id)).catch(() => detail);
  if (isBeingScanned(fresh) || getState().drive.detail !== detail) return;
  dispatch(driveActions.itemUpdated(fresh));
  if (getState().drive.previewOpen && canPreview(fresh)) await dispatch(loadDrivePreviewAsync());
};

/** Number of files that are checked at once, because somebody may have just uploaded hundreds. */
const CHECKED_AT_ONCE = 5;

/** Updates the rows of files whose malware scan has finished. */
export const updateScannedRowsAsync =
  (rows: readonly DriveItem[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const check = async (row: DriveItem) => {
      const fresh = await dispatch(fetchDriveItem(row.drive_id, row.id)).catch(() => row);
      const isSameRow = selectDrivePage(getState().drive)?.items.includes(row);
      if (!isBeingScanned(fresh) && isSameRow) dispatch(driveActions.itemUpdated(fresh));
    };
    await Promise.all(rows.slice(0, CHECKED_AT_ONCE).map(check));
  };

/**
 * Opens and closes the details pane and the preview. On closing, the keyboard focus returns to the element from which
 * they were opened. `shownId` is the ID of the item in the details pane.
 */
export function useDriveDetails(shownId: string | undefined) {
  const dispatch = useDispatch<AppDispatch>();
  const detailsOpener = useRef<Element | null>(null);
  const previewOpener = useRef<Element | null>(null);

  useEffect(() => {
    if (shownId === undefined) return undefined;
    // The pane also closes by itself, for example when its item is moved to the trash. It may have had the focus.
    return () => {
      requestAnimationFrame(() => {
        if (document.activeElement === document.body) returnFocus(detailsOpener.current, shownId);
      });
    };
  }, [shownId]);

  return useMemo(() => {
    const getDrive = () => dispatch((_dispatch, getState) => getState().drive);

    async function select(item: DriveItem, focusHeading = false): Promise<void> {
      detailsOpener.current = document.activeElement;
      const opened = dispatch(openDriveItemAsync(item));
      if (focusHeading) requestAnimationFrame(() => focus(heading()));
      await opened;
    }
    async function openPreview(item: DriveItem, reveal = true): Promise<void> {
      if (!getDrive().previewOpen) {
        const { activeElement } = document;
        detailsOpener.current = activeElement;
        previewOpener.current =
          reveal || activeElement?.matches('[data-drive-name]') ? activeElement : menuButtonOf(item);
      }
      await dispatch(openPreviewAsync(item, reveal));
    }
    async function preview(): Promise<void> {
      const { detail, detailVisible } = getDrive();
      if (detail) await openPreview(detail, detailVisible);
    }
    function closeDetails(): void {
      const { detail } = getDrive();
      dispatch(driveActions.closeDetails());
      requestAnimationFrame(() => returnFocus(detailsOpener.current, detail?.id));
    }
    function closePreview(): void {
      const { detail } = getDrive();
      dispatch(driveActions.previewClosed());
      requestAnimationFrame(() => focus(previewOpener.current) || focus(heading()) || returnFocus(null, detail?.id));
    }
    /**
     * Sets the element that gets the keyboard focus when the details are closed. After an action from the menu of a
     * row, this is the menu's button.
     */
    function rememberOpener(element: Element | null): void {
      detailsOpener.current = element;
    }
    return { select, openPreview, preview, closeDetails, closePreview, rememberOpener };
  }, [dispatch]);
}
