/*
 * Draws one file of a duplicate group: a checkbox for trashing it, a button that previews it, its
 * place, size and age, and the notes and tags that help the user decide. The row holds no state of
 * its own; ticked, locked and keep arrive ready-made in the row data, and user actions go out
 * through the commands in the access object. The permission to trash decides whether the checkbox
 * and the button for keeping this copy exist at all.
 */
import { TriangleAlert } from 'lucide-react';
import { useId } from 'react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { Spinner } from '../../../foundation/controls/Spinner';
import { translateFormat } from '../../../foundation/text/translateFormat';
import { focusAfterRowRemoval } from '../../cards/focusAfterRowRemoval';
import tool from '../../cards/tool.module.css';
import { DriveIcon } from '../../text/DriveIcon';
import { driveCountText } from '../../text/driveCountText';
import { driveText } from '../../text/driveText';
import { fileNameIcon } from '../../text/fileNameIcon';
import { formatDriveDate } from '../../text/formatDriveDate';
import { formatDriveSize } from '../../text/formatDriveSize';
import { formatShortAge } from '../../text/formatShortAge';
import type { DuplicateReviewGroup, DuplicateReviewRow } from '../duplicatesReview';
import styles from './DriveDuplicates.module.css';
import type { DuplicatesAccess } from './duplicatesAccess';
import { duplicateLockHint, duplicateShareWarning, duplicateSkipText } from './duplicatesTexts';

interface DriveDuplicateRowProps {
  row: DuplicateReviewRow;
  /**
   * Only the key and kind are needed here, so the row does not depend on the rest of the group.
   */
  group: Pick<DuplicateReviewGroup, 'key' | 'kind'>;
  access: DuplicatesAccess;
}

/**
 * Shows what happens to a file, for example that it is being moved to the trash, or that other people would lose it.
 */
function Fate({ row, canTrash }: { row: DuplicateReviewRow; canTrash: boolean }) {
  const { locked, ticked, shared, skipped } = row;
  // While the file is being moved, this status replaces every other note, because a share warning
  // or an older skip reason no longer helps the user choose.
  if (locked === 'sending') {
    return (
      <small className={styles.fate} role="status">
        <Spinner size={12} /> {driveText('dup_row_trashing')}
      </small>
    );
  }
  // These notes are independent and can appear together. The note on the last copy explains a
  // disabled checkbox, so it is left out when there is no checkbox. The share warning appears only
  // once the file is ticked, and ticking a skipped file again hides the reason it was skipped.
  return (
    <>
      {locked === 'last' && canTrash && <small>{driveText('dup_last_locked')}</small>}
      {ticked && shared && (
        <small className={styles.fate} data-danger role="alert">
          <Icon icon={TriangleAlert} size={14} /> {duplicateShareWarning(row)}
        </small>
      )}
      {skipped && !ticked && (
        <small className={styles.fate} data-danger dir="auto">
          {duplicateSkipText(skipped)}
        </small>
      )}
    </>
  );
}

/**
 * Several tags can show at once, and a count of zero gives no tag. The outside tag marks a file
 * for which inScope is false.
 */
function Tags({ keep, inScope, links, shares }: DuplicateReviewRow) {
  return (
    <>
      {keep && (
        <span className={tool.tag} data-accent>
          {driveText('dup_keep')}
        </span>
      )}
      {!inScope && <span className={tool.tag}>{driveText('dup_outside')}</span>}
      {links > 0 && <span className={tool.tag}>{driveCountText('dup_links', links)}</span>}
      {shares > 0 && <span className={tool.tag}>{driveCountText('dup_shares', shares)}</span>}
    </>
  );
}

export function DriveDuplicateRow({ row, group, access }: DriveDuplicateRowProps) {
  const { id, name, path, byteSize, updatedAt, keep, ticked, locked } = row;
  // Keeping this copy is offered only in identical groups, on a row that is not already the kept
  // one. That button disappears once its row becomes the kept one, so the click goes through
  // focusAfterRowRemoval to stop keyboard focus from being lost. The onKeep call is an argument
  // there, so it runs before the focus helper starts.
  const { canTrash, commands } = access;
  // Copies often share a name, so the checkbox and both buttons point to the line with the place,
  // size and age as their description. That lets screen reader users tell equal names apart. The
  // generated id keeps these references unique per row.
  const placeId = useId();
  // A file without a path is shown as lying in the drive's top folder.
  const place = path || driveText('my_drive');
  return (
    <li className={tool.row} data-duplicate-file={id}>
      {canTrash && (
        <input
          type="checkbox"
          className={tool.check}
          aria-label={translateFormat('drive_dup_trash_file', { name })}
          aria-describedby={placeId}
          title={duplicateLockHint(locked)}
          checked={ticked}
          disabled={locked !== null}
          onChange={({ currentTarget }) => commands.onTick(id, currentTarget.checked)}
        />
      )}
      <DriveIcon name={fileNameIcon(name)} />
      <div className={styles.text}>
        <div className={tool.about}>
          <button
            type="button"
            className={tool.file}
            data-duplicate-preview={id}
            aria-label={translateFormat('drive_tidy_preview_file', { name })}
            aria-describedby={placeId}
            title={name}
            onClick={() => commands.onPreview(id, name)}
          >
            <span className={styles.name} dir="auto">
              {name}
            </span>
          </button>
          <small id={placeId} className={tool.name} title={place}>
            <bdi>{place}</bdi> · {formatDriveSize(byteSize)} ·{' '}
            <span title={formatDriveDate(updatedAt)}>{formatShortAge(updatedAt)}</span>
          </small>
          <Fate row={row} canTrash={canTrash} />
        </div>
        <div className={styles.side}>
          <Tags {...row} />
          {group.kind === 'identical' && !keep && canTrash && (
            <button
              type="button"
              className={controls.link}
              aria-label={translateFormat('drive_dup_keep_file', { name })}
              aria-describedby={placeId}
              disabled={locked === 'sending'}
              onClick={({ currentTarget }) => void focusAfterRowRemoval(currentTarget, commands.onKeep(group.key, id))}
            >
              {driveText('dup_keep_this')}
            </button>
          )}
        </div>
      </div>
    </li>
  );
}
