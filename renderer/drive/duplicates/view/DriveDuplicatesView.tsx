/*
 * Draws the duplicates tool from props alone, either as a review of the groups found or as a list
 * of files that could not be trashed. In review mode, the scan status, warnings, group sections
 * and footer appear together, and small text functions choose the wording from the same props. A
 * shared check for whether the scan is still running keeps the spinner, status text and loading
 * placeholder in step. Clicks go straight to the commands in the access object.
 */
import { Button } from '@mantine/core';
import controls from '../../../foundation/controls/controls.module.css';
import { ListPlaceholder } from '../../../foundation/controls/ListPlaceholder';
import { Spinner } from '../../../foundation/controls/Spinner';
import { translateFormat } from '../../../foundation/text/translateFormat';
import { DriveToolResult } from '../../cards/DriveToolResult';
import { DriveToolWarning } from '../../cards/DriveToolWarning';
import type { SkippedFile } from '../../cards/skippedFiles';
import tool from '../../cards/tool.module.css';
import { DriveIcon } from '../../text/DriveIcon';
import { driveCountText } from '../../text/driveCountText';
import { driveText } from '../../text/driveText';
import { formatDriveSize } from '../../text/formatDriveSize';
import type { DuplicatesReview } from '../duplicatesReview';
import styles from './DriveDuplicates.module.css';
import { DriveDuplicatesSection } from './DriveDuplicatesSection';
import type { DuplicatesAccess } from './duplicatesAccess';
import { duplicateSkipText } from './duplicatesTexts';

interface DriveDuplicatesViewProps {
  /**
   * Review shows the groups and the footer; result shows only the skipped files, with buttons to
   * undo or finish.
   */
  mode: 'review' | 'result';
  /** True while the request to start a scan is running. */
  starting: boolean;
  /** Status of the scan, for example "ready". Null when there is no scan. */
  status: string | null;
  /**
   * Files read so far, out of the total below. The difference is what the status line reports as
   * remaining.
   */
  checked: number;
  total: number;
  capped: boolean;
  usesContents: boolean;
  error: string | null;
  trashError: string | null;
  review: DuplicatesReview;
  undoing: boolean;
  /**
   * Null when there is nothing to count, in which case the button shows a general text while files
   * are being moved.
   */
  progress: { done: number; total: number } | null;
  /** Number of days after which files are deleted from the trash. Null when unknown. */
  retentionDays: number | null;
  skipped: SkippedFile[];
  canUndo: boolean;
  access: DuplicatesAccess;
}

/**
 * An error ends the checking state even if the status still says preparing, so the spinner stops
 * and the button to scan again appears.
 */
const isChecking = ({ starting, status, error }: DriveDuplicatesViewProps) =>
  (starting || status === 'preparing') && !error;

const hasEndedBadly = ({ status }: DriveDuplicatesViewProps) => status === 'failed' || status === 'expired';

function scanText(props: DriveDuplicatesViewProps): string {
  const { status, checked, total, capped } = props;
  // With 200 files and 120 checked, 80 are left. A capped scan that is not ready counts as 0,
  // which selects the text without a number. The lower limit of 0 prevents a negative count if
  // more files were checked than the total says.
  const leftCount = capped && status !== 'ready' ? 0 : Math.max(0, total - checked);
  if (isChecking(props)) {
    return leftCount > 0 ? driveCountText('dup_checking_more', leftCount) : driveText('dup_checking');
  }
  // This comes before the status check, so the text about a capped scan is also shown when the
  // scan has stopped without becoming ready.
  if (capped) return translateFormat('drive_dup_capped', { checked, total });
  // Without a ready scan there is nothing to report here; failed and expired scans are explained
  // by the warnings.
  if (status !== 'ready') return '';
  return leftCount > 0
    ? translateFormat('drive_dup_checked_some', { checked, total })
    : driveCountText('dup_checked', checked);
}

/**
 * Only the text is inside the live status region, so screen readers announce progress without the
 * button. Scanning again is offered once checking has stopped, and is disabled offline or while
 * files are being moved.
 */
function ScanStatus(props: DriveDuplicatesViewProps) {
  const { trashing, online, commands } = props.access;
  const checking = isChecking(props);
  return (
    <div className={tool.status}>
      {checking && <Spinner size={16} />}
      <span>
        <span role="status">{scanText(props)}</span>{' '}
        {!checking && (
          <button type="button" className={controls.link} disabled={trashing || !online} onClick={commands.onScanAgain}>
            {driveText('dup_scan_again')}
          </button>
        )}
      </span>
    </div>
  );
}

function Warnings(props: DriveDuplicatesViewProps) {
  const { error, trashError, status } = props;
  const ending = hasEndedBadly(props) ? driveText(status === 'expired' ? 'dup_expired' : 'dup_failed') : null;
  // A specific error replaces the general text for a failed or expired scan, so the two never
  // appear together. The error from trashing is separate and can be shown next to it.
  const failure = error ?? ending;
  return (
    <>
      {failure && <DriveToolWarning text={failure} />}
      {trashError && <DriveToolWarning text={trashError} testId="drive-duplicates-trash-error" />}
    </>
  );
}

function summaryText({ groupCount, moveCount, moveBytes }: DuplicatesReview, canTrash: boolean): string {
  const parts = [driveCountText('dup_groups_count', groupCount)];
  // The selected count and the space freed are left out when nothing is ticked or the user may not
  // trash files; the number of groups remains.
  if (canTrash && moveCount > 0) {
    parts.push(driveCountText('dup_selected_count', moveCount));
    parts.push(translateFormat('drive_dup_frees', { size: formatDriveSize(moveBytes) }));
  }
  return parts.join(' · ');
}

/**
 * Only one note fits, so the order sets the priority: a missing permission comes first, then being
 * offline, then too many files, and last the note on how long the trash keeps files.
 */
function noteText({ review, retentionDays, access }: DriveDuplicatesViewProps): string {
  if (!access.canTrash) return driveText('dup_view_only');
  if (!access.online) return driveText('offline_changes');
  if (review.tooMany) return driveText('dup_too_many');
  // A retention of 0 is treated like an unknown one, so the note never mentions 0 days.
  return retentionDays ? translateFormat('drive_dup_note_days', { days: retentionDays }) : driveText('dup_note');
}

function moveText({ review, progress, access }: DriveDuplicatesViewProps): string {
  if (access.trashing) {
    // A total of 0 counts as no progress yet, which avoids showing a fraction of nothing.
    return progress?.total ? translateFormat('drive_dup_trashing_progress', progress) : driveText('dup_trashing');
  }
  return review.moveCount > 0 ? driveCountText('dup_move_count', review.moveCount) : driveText('tidy_nothing_selected');
}

/**
 * Close stays enabled even while files are being moved. Its data attribute is what a dismissed
 * group looks for when no other group can take the focus. The move button needs a permitted
 * selection, a connection and no move already running.
 */
function Footer(props: DriveDuplicatesViewProps) {
  const { review, access } = props;
  const { canTrash, trashing, online, commands } = access;
  return (
    <footer className={tool.footer}>
      <p className={tool.note}>{noteText(props)}</p>
      <Button variant="default" data-tool-close onClick={commands.onClose}>
        {driveText('close')}
      </Button>
      {canTrash && (
        <Button
          disabled={!review.canMove || trashing || !online}
          leftSection={trashing && <Spinner size={16} />}
          onClick={commands.onMove}
        >
          {moveText(props)}
        </Button>
      )}
    </footer>
  );
}

export function DriveDuplicatesView(props: DriveDuplicatesViewProps) {
  const { mode, status, error, review, usesContents, skipped, canUndo, undoing, access } = props;
  const label = driveText('find_duplicates');
  // The result replaces the whole review, including its footer, so undoing and finishing are the
  // actions offered here.
  if (mode === 'result') {
    return (
      <DriveToolResult
        label={label}
        testId="drive-duplicates-result"
        heading={driveCountText('dup_skipped_heading', skipped.length)}
        rows={skipped.map((file) => ({ id: file.id, name: file.name, why: duplicateSkipText(file) }))}
        canUndo={canUndo}
        undoing={undoing}
        online={access.online}
        onUndo={access.commands.onUndo}
        onDone={access.commands.onDone}
      />
    );
  }
  // The placeholder is shown only until the first groups arrive, so results found early stay
  // visible during the scan. The message that there are no duplicates needs a ready scan without
  // an error; otherwise an unfinished scan would look like an empty result. The hint about file
  // contents is left out after a failed or expired scan, where the warning matters more.
  return (
    <section className={tool.tool} aria-label={label} data-testid="drive-duplicates">
      <div className={tool.body}>
        <ScanStatus {...props} />
        <Warnings {...props} />
        {isChecking(props) && review.groupCount === 0 && <ListPlaceholder state="loading" />}
        {review.groupCount > 0 && (
          <p className={styles.summary} data-testid="drive-duplicates-summary">
            {summaryText(review, access.canTrash)}
          </p>
        )}
        {review.sections.map((section) => (
          <DriveDuplicatesSection key={section.kind} {...section} access={access} />
        ))}
        {status === 'ready' && review.groupCount === 0 && !error && (
          <div className={styles.none}>
            <DriveIcon name="clone" size={40} strokeWidth={1.5} />
            <h2>{driveText('dup_none')}</h2>
          </div>
        )}
        {status && !usesContents && !hasEndedBadly(props) && (
          <p className={styles.hint}>{driveText('dup_needs_contents')}</p>
        )}
      </div>
      <Footer {...props} />
    </section>
  );
}
