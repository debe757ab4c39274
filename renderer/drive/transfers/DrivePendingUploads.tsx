/*
 * Picks the transfers that belong in the open folder and draws them as rows of one fixed height.
 * Rows come from the panel model through a filter, are then held steady while the user may be
 * about to click, and at last are cut down to the part near the visible area. Layout rests on
 * arithmetic with the row height, so rows can't grow with their text.
 */
import { CloudUpload } from 'lucide-react';
import { useRef } from 'react';
import type { TransferRow } from '../../../common/driveHostRecords';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { useStableRows } from '../../foundation/inputGuard/useStableRows';
import type { RemoteTransfer } from '../chat/remoteTransfer';
import { useNearItems } from '../list/useNearItems';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { driveText } from '../text/driveText';
import { formatDriveSize } from '../text/formatDriveSize';
import { transferStatusText } from '../text/transferStatusText';
import { latestUploads } from './latestUploads';
import { loadedPercent, TransferProgress } from './TransferProgress';
import styles from './transfers.module.css';

/** In pixels. Must match the height of `.pending` in transfers.module.css. */
const ROW_HEIGHT = 48;

type Row = TransferRow | RemoteTransfer;

/**
 * Other locations than a folder have no single place to match, so they list nothing. The latest
 * uploads are determined before finished ones are dropped: if a.txt failed and was then uploaded
 * again successfully, the second row must still be there to displace the first. The set compares
 * row objects, which works because `latestUploads` returns the same objects it was given.
 */
function pendingUploads({ state, pendingDrops }: DrivePanelModel): Row[] {
  const { location, transfers, remoteTransfers } = state;
  if (location.kind !== 'folder') return [];
  const latest = new Set(latestUploads(transfers));
  const uploads = transfers.filter((row) => row.status !== 'failed' || latest.has(row));
  return [...pendingDrops, ...uploads, ...remoteTransfers].filter(
    ({ driveId, parentId, status }) =>
      driveId === location.driveId && parentId === location.parentId && status !== 'complete' && status !== 'cancelled',
  );
}

/**
 * Applies the filter to the current model, so it can already be false while finished rows are
 * still being held on screen.
 */
export const hasPendingUploads = (model: DrivePanelModel): boolean => pendingUploads(model).length > 0;

/**
 * An error message takes the place of the status text. With 50 of 200 bytes loaded, " · 25%" is
 * added. An empty file gets no percentage, because it would stay at 0%.
 */
function statusText(row: Row): string {
  const percent = row.status === 'uploading' && row.size > 0 ? ` · ${loadedPercent(row)}%` : '';
  return `${row.error || transferStatusText(row)}${percent}`;
}

/**
 * `|| undefined` makes React omit the `data-failed` attribute. With false, it would write the text
 * "false", and a selector for the mere attribute would still match.
 */
function PendingUpload({ row, top, onRetry }: { row: Row; top: number; onRetry: () => void }) {
  const name = row.relativePath || row.name;
  return (
    <li className={styles.pending} style={{ top }}>
      <Icon icon={CloudUpload} size={20} />
      <div className={styles.pendingText}>
        <span className={styles.name} title={name} dir="auto">
          {name}
        </span>
        <small
          className={styles.name}
          data-failed={row.status === 'failed' || undefined}
          title={row.error ?? undefined}
        >
          {statusText(row)}
        </small>
        {row.status === 'uploading' && <TransferProgress row={row} />}
      </div>
      <span className={styles.size}>{formatDriveSize(row.size)}</span>
      {row.status === 'failed' ? (
        <button type="button" className={controls.link} onClick={onRetry}>
          {driveText('retry')}
        </button>
      ) : (
        <Spinner size={16} />
      )}
    </li>
  );
}

/**
 * The list has the height of all rows, so the scrollbar stays right although few are drawn. Each
 * row's index in the slice is added to `first`: if the slice starts at 10, its third row is placed
 * at 12 * 48 = 576 pixels.
 */
function Rows({ rows, onRetry }: { rows: Row[]; onRetry: DrivePanelModel['retryTransfer'] }) {
  const scroller = useRef<HTMLDivElement>(null);
  const { first, end } = useNearItems(scroller, ROW_HEIGHT);
  return (
    <div ref={scroller} className={styles.pendingBox} data-testid="drive-pending">
      <ul
        className={styles.pendingList}
        style={{ height: rows.length * ROW_HEIGHT }}
        aria-label={driveText('transfers')}
      >
        {rows.slice(first, end).map((row, at) => (
          <PendingUpload key={row.id} row={row} top={(first + at) * ROW_HEIGHT} onRetry={() => void onRetry(row)} />
        ))}
      </ul>
    </div>
  );
}

/**
 * Compares only the counts: 3 shown and 4 latest gives true, 3 shown and 2 latest gives false,
 * which is when the files below would move up.
 */
const isNoneMissing = (shown: Row[], latest: Row[]): boolean => shown.length <= latest.length;

/**
 * Lists the uploads to the current folder above its files. Draws only the visible rows, because there may be thousands.
 * New uploads appear at once, because the user is looking for them. Finished uploads stay until the pointer rests.
 * Otherwise, the files would move up, and the user could click the wrong one.
 */
export function DrivePendingUploads({ model }: { model: DrivePanelModel }) {
  const choice = String(model.state.navigationRevision);
  const rows = useStableRows({ latest: pendingUploads(model), isStill: isNoneMissing, choice });
  return rows.length > 0 && <Rows rows={rows} onRetry={model.retryTransfer} />;
}
