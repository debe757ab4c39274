import { type DragEvent, type MouseEvent, memo, useId } from 'react';
import { shallowEqual } from 'react-redux';
import { useMinuteClock } from '../../foundation/controls/useMinuteClock';
import { translateFormat } from '../../foundation/text/translateFormat';
import { DriveUploadCopyChip } from '../cards/DriveUploadCopyChip';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import type { DriveItem } from '../state/driveState';
import { DriveIcon } from '../text/DriveIcon';
import { driveIconName } from '../text/driveIconName';
import { formatDriveDate } from '../text/formatDriveDate';
import { formatDriveSize } from '../text/formatDriveSize';
import { formatShortAge } from '../text/formatShortAge';
import styles from './DriveFileRow.module.css';
import { DriveRowMenu } from './DriveRowMenu';

/** Pixels. Must be the same as in DriveFileRow.module.css. */
export const DRIVE_ROW_HEIGHT = 52;

interface DriveRowEvents {
  onToggle: (item: DriveItem) => void;
  onRange: (item: DriveItem) => void;
  /** Called when the user clicks the row, but not its checkbox or menu. `event` contains the modifier keys. */
  onPick: (item: DriveItem, event: MouseEvent) => void;
  onPreview: (item: DriveItem) => void;
  onMenu: (item: DriveItem, isOpen: boolean) => void;
  /** Called when files are dragged over the row of a folder, but not over the row of a file. */
  onDragOver: (item: DriveItem, event: DragEvent) => void;
  onDrop: (item: DriveItem, event: DragEvent) => void;
}

interface DriveFileRowProps extends DriveRowEvents {
  model: DrivePanelModel;
  item: DriveItem;
  /** The row's index in the list. `count` is the number of all rows. */
  place: number;
  count: number;
  isSelected: boolean;
  /** True for the row that gets the keyboard focus when the user tabs into the list. */
  isTabStop: boolean;
  isMenuOpen: boolean;
  isBusy: boolean;
  /** Set while files are dragged over the row. Says whether the user can drop the files on this row. */
  drop?: 'accepts' | 'refuses' | undefined;
}

function UploadedCopy({ model, item }: Pick<DriveFileRowProps, 'model' | 'item'>) {
  const { uploadCopies, actionAccess, online, keepBothCopies, removeUploadedCopy } = model;
  const copy = uploadCopies.find(({ itemId, driveId }) => itemId === item.id && driveId === item.drive_id);
  if (!copy || item.deleted_at) return null;
  return (
    <DriveUploadCopyChip
      copy={copy}
      canRemove={actionAccess.destructive}
      online={online}
      onKeepBoth={keepBothCopies}
      onRemove={removeUploadedCopy}
    />
  );
}

/** A component of its own, because rendering the whole row every 30 seconds would take longer. */
function ShortAge({ time }: { time: DriveItem['updated_at'] }) {
  const now = useMinuteClock(true);
  return <span title={formatDriveDate(time)}>{formatShortAge(time, now)}</span>;
}

function Row(props: DriveFileRowProps) {
  const { model, item, place, count, isSelected, isTabStop, isMenuOpen, isBusy, drop } = props;
  const { onToggle, onRange, onPick, onPreview, onMenu, onDragOver, onDrop } = props;
  const { id, name, owner_name, updated_at, byte_size } = item;
  const isFolder = item.kind === 'folder';
  const tabIndex = isTabStop ? 0 : -1;
  const aboutId = useId();
  return (
    <li
      className={styles.row}
      style={{ top: place * DRIVE_ROW_HEIGHT }}
      aria-setsize={count}
      aria-posinset={place + 1}
      data-drive-row={id}
      data-selected={isSelected || undefined}
      data-menu-open={isMenuOpen || undefined}
      data-drop={drop}
      onContextMenu={(event) => {
        // Ignores right-clicks in the row's open menu. React sends them to this handler as well, because the menu is a
        // child component of the row.
        if (!event.currentTarget.contains(event.target as Node)) return;
        event.preventDefault();
        onMenu(item, true);
      }}
      onDragOver={isFolder ? (event) => onDragOver(item, event) : undefined}
      onDrop={isFolder ? (event) => onDrop(item, event) : undefined}
    >
      <input
        type="checkbox"
        className={styles.check}
        aria-label={translateFormat('drive_select_item', { name })}
        checked={isSelected}
        tabIndex={tabIndex}
        onChange={({ nativeEvent }) => ((nativeEvent as PointerEvent).shiftKey ? onRange : onToggle)(item)}
      />
      <span className={styles.icon} data-kind={item.kind}>
        <DriveIcon name={driveIconName(item)} size={20} strokeWidth={1.75} />
      </span>
      <button
        type="button"
        className={styles.main}
        data-drive-name={id}
        aria-label={translateFormat(isFolder ? 'drive_open_folder_item' : 'drive_details_item', { name })}
        aria-describedby={aboutId}
        tabIndex={tabIndex}
        onClick={(event) => onPick(item, event)}
        onDoubleClick={() => onPreview(item)}
      >
        <span className={styles.name} title={name} dir="auto">
          {name}
        </span>
        <span id={aboutId} className={styles.about}>
          {owner_name || '—'}
          {' · '}
          <ShortAge time={updated_at} />
        </span>
      </button>
      {model.uploadCopies.length > 0 && <UploadedCopy model={model} item={item} />}
      <span className={styles.size}>{isFolder ? '' : formatDriveSize(byte_size)}</span>
      <DriveRowMenu
        model={model}
        item={item}
        row={{ isOpen: isMenuOpen, isTabStop, isBusy, onToggle: (isOpen) => onMenu(item, isOpen) }}
      />
    </li>
  );
}

/**
 * True when a row needn't be rendered again. This saves time during uploads, when the panel is rendered ten times a
 * second.
 */
function isSameRow({ model, ...row }: DriveFileRowProps, { model: nextModel, ...nextRow }: DriveFileRowProps): boolean {
  const { uploadCopies, actionAccess } = model;
  const looksAlike = uploadCopies === nextModel.uploadCopies && actionAccess === nextModel.actionAccess;
  return shallowEqual(row, nextRow) && (row.isMenuOpen ? model === nextModel : looksAlike);
}

export const DriveFileRow = memo(Row, isSameRow);
