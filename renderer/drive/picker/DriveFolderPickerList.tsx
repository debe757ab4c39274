/*
 * Draws the folder picker: the selection of a drive, the path, and the rows of the open folder
 * with their loading, error and empty states. It keeps no place or selection itself. Clicks and
 * keys call the callbacks from the props, and the new place and listing come back as props. The
 * only thing remembered here is whether the keyboard focus should follow into a folder that was
 * opened from the list.
 */
import { Button, NativeSelect } from '@mantine/core';
import { ChevronRight } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { Spinner } from '../../foundation/controls/Spinner';
import { useArrowKeys } from '../../foundation/controls/useArrowKeys';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { driveLabel, loadDrivesAsync } from '../browsing/driveNavigation';
import { SHARED_COLLECTION } from '../browsing/listPickerFolder';
import { driveItemKey, isSameItem } from '../state/driveItems';
import type { Drive, DriveItem } from '../state/driveState';
import { DriveIcon } from '../text/DriveIcon';
import { DriveWarning } from '../text/DriveWarning';
import { driveText } from '../text/driveText';
import styles from './DriveFolderPickerList.module.css';
import type { PickerPlace } from './folderChoice';
import type { useFolderListing } from './useFolderListing';

interface DriveFolderPickerListProps {
  drives: Drive[];
  place: PickerPlace;
  /**
   * The complete listing with its loading state, error and page numbers. Rows are drawn from
   * `items`, not from its own items.
   */
  listing: ReturnType<typeof useFolderListing>;
  /** The items of the listing that can be opened or chosen. */
  items: DriveItem[];
  /**
   * True when the picker says that the folder is empty. Files count as contents, even if the user can only choose
   * folders.
   */
  isEmpty: boolean;
  onDrive: (driveId: string) => void;
  onSelect: (item: DriveItem) => void;
  /** Called when the user double-clicks a file. */
  onConfirm: (() => void) | undefined;
  /** Null opens the root of the drive. */
  onOpen: (folder: DriveItem | null) => void;
}

/**
 * The drives come from the props, but how many pages of them are loaded comes from the store,
 * where `loadDrivesAsync` is dispatched for the next page.
 */
function DriveSelect({ drives, place, onDrive }: Pick<DriveFolderPickerListProps, 'drives' | 'place' | 'onDrive'>) {
  const dispatch = useDispatch<AppDispatch>();
  const { myDriveId, drivesPage, drivesPages } = useSelector(({ drive }: RootState) => drive);
  const options = [
    { value: SHARED_COLLECTION, label: driveText('shared') },
    ...drives.map((drive) => ({
      value: drive.id,
      label: driveLabel(drive, myDriveId),
    })),
  ];
  // The drive of a shared file may be missing in the loaded list. It is added, because the selection field can only
  // show listed drives.
  if (!options.some(({ value }) => value === place.driveId)) {
    // For example, with the single drive "1" and the place in drive "9", the options are the
    // shared items, "1" and "9". The added one gets a general label, because its name isn't known
    // here.
    options.push({ value: place.driveId, label: driveText('drive') });
  }
  // The listing below can show a button with the same text, so this one gets a longer label for
  // screen readers.
  const more = driveText('load_more');
  return (
    <div className={styles.drives}>
      <NativeSelect
        label={driveText('drive')}
        data={options}
        value={place.driveId}
        onChange={({ currentTarget }) => onDrive(currentTarget.value)}
      />
      {drivesPage < drivesPages && (
        <Button
          variant="default"
          aria-label={`${more} ${driveText('shared_drives')}`}
          onClick={onSingleClick(() => void dispatch(loadDrivesAsync(drivesPage + 1)))}
        >
          {more}
        </Button>
      )}
    </div>
  );
}

/**
 * Gets `onOpen` itself instead of the `open` function of the list, so a click on a step doesn't
 * send the focus to the first row.
 */
function PathBar({ place: { driveId, folders }, onOpen }: Pick<DriveFolderPickerListProps, 'place' | 'onOpen'>) {
  const root = driveText(driveId === SHARED_COLLECTION ? 'shared' : 'drive_root');
  // Null stands for the root, which is what `onOpen` expects for it. With the folders a and b
  // open, the steps are root, a, b, and b is marked as the current location.
  const steps = [null, ...folders];
  return (
    <nav className={styles.path} aria-label={driveText('location')}>
      {steps.map((folder, index) => (
        <span key={folder?.id ?? ''}>
          {folder && <Icon icon={ChevronRight} size={14} />}
          <button
            type="button"
            dir="auto"
            title={folder?.name}
            aria-current={index === steps.length - 1 ? 'location' : undefined}
            onClick={() => onOpen(folder)}
          >
            {folder?.name ?? root}
          </button>
        </span>
      ))}
    </nav>
  );
}

/**
 * After a folder was opened from the list, moves the keyboard focus to its first row, because the focused row has
 * disappeared.
 */
function useFocusInFolder(place: string, isLoading: boolean, focusFirst: () => void) {
  const frame = useRef<HTMLDivElement>(null);
  // Set only when a folder is opened from the list. Otherwise, the first display or a change of
  // the drive would also pull the focus into the list.
  const isFollowing = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when a folder was opened and when it has loaded
  useEffect(() => {
    if (!isFollowing.current) return;
    // The focus falls back to the body when the focused row disappears. If the user has meanwhile
    // moved it to another control, it stays there.
    const isFree = document.activeElement === document.body || document.activeElement === frame.current;
    // Holds the focus in the frame while the folder loads, so the left arrow key still works
    // there.
    if (isFree) frame.current?.focus({ preventScroll: true });
    // The mark stays set, and the effect runs again when loading ends.
    if (isLoading) return;
    isFollowing.current = false;
    if (isFree) focusFirst();
  }, [place, isLoading]);
  return {
    frame,
    follow: () => {
      isFollowing.current = true;
    },
  };
}

export function DriveFolderPickerList(props: DriveFolderPickerListProps) {
  const { place, listing, items, isEmpty, onSelect, onConfirm, onOpen } = props;
  const { isLoading, error, page, pages, loadMore } = listing;
  // The keys follow the order of the drawn rows, so the arrow keys move only between rows that are
  // shown.
  const { isTabStop, focusFirst, listProps } = useArrowKeys<HTMLUListElement>({ keys: items.map(driveItemKey) });
  const above = place.folders.at(-1);
  // Combines drive and folder, for example "1 b", or "1 undefined" at the root, so a change of
  // either one runs the effect.
  const { frame, follow } = useFocusInFolder(`${place.driveId} ${above?.id}`, isLoading, focusFirst);

  const open = (folder: DriveItem | null) => {
    // Marked before the place changes, because the effect that reads the mark runs after the
    // following render.
    follow();
    onOpen(folder);
  };
  /** As in a tree, the right arrow key opens a folder and the left arrow key returns to its parent. */
  const onSideArrow = (event: KeyboardEvent) => {
    // Null when the focus is on an open button or on the frame. The right arrow key then does
    // nothing, but the left one still returns to the parent.
    const key = (event.target as HTMLElement).getAttribute('data-arrow-row');
    const folder = items.find((item) => driveItemKey(item) === key && item.kind === 'folder');
    // With the folders a and b open, the left arrow key opens a. With only a open, `at(-2)` is
    // undefined, and null opens the root. At the root, the key is ignored.
    if (event.key === 'ArrowRight' && folder) open(folder);
    else if (event.key === 'ArrowLeft' && above) open(place.folders.at(-2) ?? null);
    else return;
    // Reached only if a folder was opened. Other keys keep their usual effect.
    event.preventDefault();
  };

  const drawItem = (item: DriveItem) => {
    const isFolder = item.kind === 'folder';
    const key = driveItemKey(item);
    // A row and its open button share this value, so the Tab key stops at just one row of the
    // list, and the arrow keys reach the others.
    const tabIndex = isTabStop(key) ? 0 : -1;
    const isSelected = place.selected !== null && isSameItem(item, place.selected);
    return (
      <li key={key} data-selected={isSelected || undefined}>
        <button
          type="button"
          className={styles.item}
          data-arrow-row={key}
          tabIndex={tabIndex}
          aria-pressed={isSelected}
          title={item.name}
          onClick={() => onSelect(item)}
          onDoubleClick={() => (isFolder ? open(item) : onConfirm?.())}
        >
          <DriveIcon name={isFolder ? 'folder' : 'file-lines'} />
          <span dir="auto">{item.name}</span>
        </button>
        {isFolder && (
          <button
            type="button"
            className={styles.open}
            tabIndex={tabIndex}
            aria-label={translateFormat('drive_open_folder_item', { name: item.name })}
            onClick={() => open(item)}
          >
            {driveText('open')}
            <Icon icon={ChevronRight} size={16} />
          </button>
        )}
      </li>
    );
  };

  // The retry button and the button for more items both call `loadMore`, but never appear
  // together, because one needs an error and the other needs none. The latter shows at page 1 of
  // 2, but not at 2 of 2, nor at page 0. It stays visible but disabled while the next page loads.
  return (
    <div className={styles.picker}>
      <DriveSelect {...props} />
      <div>
        <PathBar place={place} onOpen={onOpen} />
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys do the same as the buttons inside */}
        <div ref={frame} className={styles.frame} tabIndex={-1} onKeyDown={onSideArrow}>
          <ul {...listProps} aria-label={driveText('choose_folder')}>
            {items.map(drawItem)}
          </ul>
          {error !== null && (
            <DriveWarning>
              <div className={styles.failure}>
                <span>{error}</span>
                <Button size="xs" variant="default" disabled={isLoading} onClick={() => void loadMore()}>
                  {driveText('retry')}
                </Button>
              </div>
            </DriveWarning>
          )}
          {isLoading && (
            <p className={styles.face} role="status">
              <Spinner size={16} />
              {driveText('loading')}
            </p>
          )}
          {!isLoading && error === null && isEmpty && (
            <p className={styles.face}>
              <DriveIcon name="folder-open" size={32} strokeWidth={1.5} />
              {driveText('empty_folder')}
            </p>
          )}
          {error === null && page > 0 && page < pages && (
            <Button
              className={styles.more}
              size="xs"
              variant="default"
              disabled={isLoading}
              onClick={() => void loadMore()}
            >
              {driveText('load_more')}
            </Button>
          )}
        </div>
      </div>
    </div>
  );
}
