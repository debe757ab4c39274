/*
 * Shows all transfers of the panel: zips first, then uploads, then transfers from chat
 * attachments. When the list is mounted, it chooses one row worth seeing, renders enough rows to
 * include it, and scrolls there once. After that, it only grows, by a portion at a time. Each row
 * is a memoised block that gets its data and commands as separate props, so that a progress report
 * redraws just the rows whose props have changed.
 */
import { Alert, Button } from '@mantine/core';
import { ArrowDownUp } from 'lucide-react';
import { memo, useLayoutEffect, useRef, useState } from 'react';
import type { TransferRow } from '../../../common/driveHostRecords';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { MoreRows } from '../../foundation/controls/MoreRows';
import { DriveUploadCopyChip } from '../cards/DriveUploadCopyChip';
import { DriveZipCard } from '../cards/DriveZipCard';
import type { RemoteTransfer } from '../chat/remoteTransfer';
import type { UploadCopy } from '../duplicates/duplicatesState';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { driveText } from '../text/driveText';
import { formatDriveSize } from '../text/formatDriveSize';
import { sameNameText } from '../text/sameNameText';
import { transferStatusText } from '../text/transferStatusText';
import { TransferProgress } from './TransferProgress';
import styles from './transfers.module.css';

/**
 * Named one by one instead of passing the whole model, because `memo` compares props by identity,
 * and a new model object would redraw every row.
 */
type Commands = Pick<
  DrivePanelModel,
  'online' | 'retryTransfer' | 'cancelTransfer' | 'openTransfer' | 'keepBothCopies' | 'removeUploadedCopy'
>;

interface BlockProps extends Commands {
  row: TransferRow | RemoteTransfer;
  /** Set when the drive already contained the uploaded file. */
  copy: UploadCopy | undefined;
  /**
   * Taken from the user's right to destructive actions. It matters only for the copy chip, not for
   * the other buttons.
   */
  canRemove: boolean;
}

/**
 * Rows with these statuses get a progress bar, and the list scrolls to the first of them.
 * "saving", which chat transfers can have, isn't included.
 */
const MOVING = ['queued', 'uploading', 'finishing'];

/**
 * Chooses the buttons from the status. A failed upload from this computer gets both "Retry" and
 * "Cancel upload", a failed chat transfer only "Retry", and a finishing upload none.
 */
function Block({ row, copy, canRemove, online, ...commands }: BlockProps) {
  const { status, size, error, itemId, sameName } = row;
  const name = row.relativePath || row.name;
  // A complete transfer without an item ID gets neither "Open in Drive" nor the copy chip.
  const isDone = status === 'complete' && Boolean(itemId);
  // Only chat transfers have a `source`, and they can't be cancelled here. "finishing" is left out
  // on purpose: by then, the server has all the data.
  const canCancel = !('source' in row) && ['queued', 'uploading', 'failed'].includes(status);
  return (
    <li className={styles.block}>
      <div className={styles.line}>
        <strong className={styles.name} title={name} dir="auto">
          {name}
        </strong>
        <span className={styles.size}>{formatDriveSize(size)}</span>
      </div>
      <p className={styles.status} data-failed={status === 'failed' || undefined} role="status">
        {transferStatusText(row)}
        {sameName && ` · ${sameNameText(sameName)}`}
      </p>
      {MOVING.includes(status) && <TransferProgress row={row} />}
      {error && (
        <Alert color="yellow" role="alert">
          {error}
        </Alert>
      )}
      {isDone && copy && (
        <DriveUploadCopyChip
          copy={copy}
          canRemove={canRemove}
          online={online}
          onKeepBoth={commands.keepBothCopies}
          onRemove={commands.removeUploadedCopy}
        />
      )}
      {(isDone || status === 'failed' || canCancel) && (
        <div className={styles.actions}>
          {isDone && (
            <Button size="xs" variant="default" onClick={() => void commands.openTransfer(row)}>
              {driveText('open_drive')}
            </Button>
          )}
          {status === 'failed' && (
            <Button size="xs" onClick={() => void commands.retryTransfer(row)}>
              {driveText('retry')}
            </Button>
          )}
          {canCancel && (
            <button type="button" className={controls.link} onClick={() => void commands.cancelTransfer(row.id)}>
              {driveText('cancel_upload')}
            </button>
          )}
        </div>
      )}
    </li>
  );
}

/**
 * Memoised, because the host reports the progress of transfers up to ten times a second, and each report changes only a
 * few rows.
 */
const TransferBlock = memo(Block);

/** Number of rows that are rendered at first. The same number is added whenever the user scrolls near the end. */
const PORTION = 100;

export function DriveTransfersList({ model }: { model: DrivePanelModel }) {
  const { state, uploadCopies, actionAccess, online } = model;
  const { zips, transfers, remoteTransfers } = state;
  const rows = [...transfers, ...remoteTransfers];
  // The initialiser runs only at mounting, so later progress reports don't scroll the list away
  // from where the user is reading. The result is -1 when there is nothing to scroll to, and then
  // no child is found and no scrolling happens.
  const [start] = useState(() => {
    const firstMoving = rows.findIndex(({ status }) => MOVING.includes(status));
    // Zips are at the top. Scrolling to an old failed upload would hide a zip that is being created or has failed.
    const isZipOpen = zips.some(({ status }) => status !== 'saved' && status !== 'cancelled');
    if (firstMoving >= 0 || isZipOpen) return firstMoving;
    return rows.findLastIndex(({ status }) => status === 'failed');
  });
  // The row at `start` must be rendered before the layout effect looks for it. If it is at index
  // 300, 400 rows are rendered at first. If `start` is -1, it is 100.
  const [shownCount, setShownCount] = useState(PORTION + Math.max(start, 0));
  const list = useRef<HTMLUListElement>(null);
  // New uploads are at the end of the list, so running or failed ones are below all finished ones.
  useLayoutEffect(() => void list.current?.children[start]?.scrollIntoView?.({ block: 'center' }), [start]);
  // Built once per render, so that each row finds its copy without searching the whole array.
  const copies = new Map(uploadCopies.map((copy) => [copy.itemId, copy]));
  const { retryTransfer, cancelTransfer, openTransfer, keepBothCopies, removeUploadedCopy } = model;
  // This object is new at each render, but it is spread into the props, so `memo` sees only its
  // values. The blocks are skipped only as long as the model keeps the identity of these
  // functions.
  const commands = { online, retryTransfer, cancelTransfer, openTransfer, keepBothCopies, removeUploadedCopy };
  return (
    <section className={styles.view} aria-label={driveText('transfers')}>
      {rows.length + zips.length === 0 && (
        <p className={styles.none}>
          <Icon icon={ArrowDownUp} size={32} strokeWidth={1.5} />
          {driveText('no_transfers')}
        </p>
      )}
      {zips.map((zip) => (
        <DriveZipCard
          key={zip.id}
          zip={zip}
          revealLabel={model.revealLabel}
          saveZip={model.saveZip}
          cancelZip={model.cancelZip}
          removeZip={model.removeZip}
          revealZip={model.revealZip}
        />
      ))}
      <ul ref={list} className={styles.blocks}>
        {rows.slice(0, shownCount).map((row) => (
          <TransferBlock
            key={row.id}
            row={row}
            copy={copies.get(row.itemId ?? '')}
            canRemove={actionAccess.destructive}
            {...commands}
          />
        ))}
      </ul>
      {rows.length > shownCount && <MoreRows key={shownCount} onNear={() => setShownCount(shownCount + PORTION)} />}
    </section>
  );
}
