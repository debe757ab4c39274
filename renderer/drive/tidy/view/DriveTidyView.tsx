/*
 * Shows the tidy-up in one of two modes: the proposal, which the user can change and then apply,
 * or the list of files that were skipped. Nearly everything comes from the props, and the small
 * functions at the top choose the texts from them. The only state held here is the file for which
 * the folder dialog is open. A row's menu sets it, and closing the dialog clears it. The groups
 * are also given to the open menus through `TidyDestinations`, so that a row doesn't need them as
 * a prop.
 */
import { Button } from '@mantine/core';
import { memo, useMemo, useState } from 'react';
import { shallowEqual } from 'react-redux';
import { ListPlaceholder } from '../../../foundation/controls/ListPlaceholder';
import { Spinner } from '../../../foundation/controls/Spinner';
import { translateFormat } from '../../../foundation/text/translateFormat';
import { DriveToolResult, type DriveToolResultProps } from '../../cards/DriveToolResult';
import { DriveToolRows } from '../../cards/DriveToolRows';
import { DriveToolWarning } from '../../cards/DriveToolWarning';
import type { SkippedFile } from '../../cards/skippedFiles';
import tool from '../../cards/tool.module.css';
import type { Drive } from '../../state/driveState';
import { DriveIcon } from '../../text/DriveIcon';
import { driveText } from '../../text/driveText';
import { fileNameIcon } from '../../text/fileNameIcon';
import type { TidyReview, TidyReviewLeftRow } from '../tidyReview';
import { DriveTidyFolderChooser } from './DriveTidyFolderChooser';
import { DriveTidyGroup, type TidyGroupCommands } from './DriveTidyGroup';
import { DriveTidyMoveMenu, TidyDestinations } from './DriveTidyMoveMenu';
import { DriveTidyNameButton } from './DriveTidyRow';
import styles from './DriveTidyView.module.css';
import { tidyCountText, tidyLeftText, tidySkipText } from './tidyTexts';

/**
 * `onChooseFolder` is left out because the view adds it itself: choosing a folder only opens a
 * dialog here and doesn't concern the store.
 */
export interface TidyCommands extends Omit<TidyGroupCommands, 'onChooseFolder'> {
  onMove: () => void;
  /** Called when the user cancels the tidy-up, or closes the list of skipped files. */
  onClose: () => void;
  onUndo: () => void;
}

interface DriveTidyViewProps {
  mode: 'review' | 'result';
  starting: boolean;
  /** The status of the proposal. Null without a proposal. */
  status: string | null;
  /**
   * Number of files in the opened folder, used for the progress text until the proposal reports a
   * scanned count. Null if it isn't known.
   */
  fileCount: number | null;
  scanned: number;
  total: number;
  capped: boolean;
  error: string | null;
  review: TidyReview;
  applying: boolean;
  undoing: boolean;
  skipped: SkippedFile[];
  canUndo: boolean;
  online: boolean;
  drives: Drive[];
  myDriveId: string | null;
  commands: TidyCommands;
}

/**
 * The first groups matter more to the user than the count, so they are checked first. With
 * `scanned` 0 and `fileCount` 3, the text speaks of 3 files. If both are 0 or missing, the text
 * has no number.
 */
function lookingText({ review, scanned, fileCount }: DriveTidyViewProps): string {
  if (review.groups.length > 0) return driveText('tidy_more_coming');
  const count = scanned || fileCount || 0;
  return count > 0 ? tidyCountText('looking_count', count) : driveText('tidy_looking');
}

/**
 * `capped` is checked before the status. For 500 scanned of 900 files, the text gives both
 * numbers; otherwise, only a "ready" proposal gets a text.
 */
function lookedText({ capped, status, scanned, total }: DriveTidyViewProps): string | null {
  if (capped) return translateFormat('drive_tidy_capped', { scanned, total });
  return status === 'ready' ? tidyCountText('looked', scanned) : null;
}

/**
 * A specific error wins over the general texts for the status. Null means that there is nothing to
 * warn about.
 */
function failureText({ error, status }: DriveTidyViewProps): string | null {
  if (error) return error;
  if (status === 'expired') return driveText('tidy_expired');
  return status === 'failed' ? driveText('tidy_failed') : null;
}

function Progress(props: DriveTidyViewProps) {
  const { starting, status, error, review } = props;
  // An error ends the waiting state even if the status is still "preparing", so the spinner and
  // the error never appear together.
  const isLooking = (starting || status === 'preparing') && !error;
  const failure = failureText(props);
  const text = isLooking ? lookingText(props) : lookedText(props);
  return (
    <>
      {text && (
        <p className={tool.status} role="status">
          {isLooking && <Spinner size={16} />}
          {text}
        </p>
      )}
      {failure && <DriveToolWarning text={failure} />}
      {isLooking && review.groups.length === 0 && <ListPlaceholder state="loading" />}
    </>
  );
}

interface LeftRowProps {
  row: TidyReviewLeftRow;
  applying: boolean;
  commands: TidyGroupCommands;
}

/**
 * This row has no checkbox and no access note, because the file isn't going to move. Without
 * `currentKey`, the menu offers every group and leaves out the entry for keeping the file where it
 * is.
 */
function Left({ row, applying, commands }: LeftRowProps) {
  const { id, name } = row;
  return (
    <li className={tool.row} data-tidy-file={id}>
      <DriveIcon name={fileNameIcon(name)} />
      <div className={styles.file}>
        <DriveTidyNameButton id={id} name={name} onPreview={commands.onPreview} />
        <span className={styles.muted}>{tidyLeftText(row)}</span>
      </div>
      <DriveTidyMoveMenu
        id={id}
        name={name}
        disabled={applying}
        onSend={commands.onSend}
        onChooseFolder={commands.onChooseFolder}
      />
    </li>
  );
}

/**
 * The row of a file that stays in its current folder. After any change, all rows get new objects as props. Their
 * contents are compared, so that only changed rows are rendered again.
 */
const LeftRow = memo(
  Left,
  ({ row, ...others }, { row: nextRow, ...nextOthers }) =>
    shallowEqual(row, nextRow) && shallowEqual(others, nextOthers),
);

/**
 * `others` holds `applying` and `commands`, which go to each row unchanged. `LeftRow` compares
 * them by reference, so wrapping `commands` in a new object here would render all rows again.
 */
function LeftFiles({ left, ...others }: { left: TidyReviewLeftRow[] } & Omit<LeftRowProps, 'row'>) {
  if (left.length === 0) return null;
  const heading = driveText('tidy_left_heading');
  return (
    <section className={styles.group} aria-label={heading}>
      <header className={styles.head}>
        <h2 className={styles.leftHeading}>{heading}</h2>
        <span className={styles.count}>{tidyCountText('files_count', left.length)}</span>
      </header>
      <DriveToolRows
        className={styles.rows}
        label={heading}
        rows={left}
        draw={(row) => <LeftRow key={row.id} row={row} {...others} />}
      />
    </section>
  );
}

/**
 * Moving needs a valid review, a connection and no move in progress. `canMove` is separate from
 * `moveCount`: with one ticked file and an empty folder name, the label still counts the file but
 * the button is disabled. Cancelling works offline too, but not during a move.
 */
function MoveBar({ review, applying, online, commands }: DriveTidyViewProps) {
  const { moveCount, canMove } = review;
  const label = moveCount > 0 ? tidyCountText('move_count', moveCount) : driveText('tidy_nothing_selected');
  return (
    <footer className={tool.footer}>
      <p className={tool.note}>{driveText(online ? 'tidy_note' : 'offline_changes')}</p>
      <Button variant="default" disabled={applying} onClick={commands.onClose}>
        {driveText('cancel')}
      </Button>
      <Button
        disabled={!canMove || applying || !online}
        leftSection={applying && <Spinner size={14} />}
        onClick={commands.onMove}
      >
        {applying ? driveText('tidy_moving') : label}
      </Button>
    </footer>
  );
}

function Result({ skipped, canUndo, undoing, online, commands }: DriveTidyViewProps) {
  const rows = skipped.map(({ id, name, reason, message }): DriveToolResultProps['rows'][number] => {
    // `||` makes an empty message fall back to the text for the reason, just like a missing one.
    return { id, name, why: message || tidySkipText(reason) };
  });
  return (
    <DriveToolResult
      label={driveText('tidy_up')}
      testId="drive-tidy-result"
      heading={tidyCountText('skipped_heading', rows.length)}
      rows={rows}
      canUndo={canUndo}
      undoing={undoing}
      online={online}
      onUndo={commands.onUndo}
      onDone={commands.onClose}
    />
  );
}

/** Proposes folders for the files. The user can change the proposal before the files are moved. */
export function DriveTidyView(props: DriveTidyViewProps) {
  const { mode, review, applying, drives, myDriveId, commands } = props;
  // The file whose folder is being chosen. Null keeps the dialog closed.
  const [sentFile, setSentFile] = useState<{ id: string; name: string } | null>(null);
  // Memoized because every row gets this object and compares it by reference. React keeps
  // `setSentFile` the same, so only a change of `commands` creates a new one.
  const groupCommands = useMemo(() => ({ ...commands, onChooseFolder: setSentFile }), [commands]);
  // Must stay below the hooks, because React needs them to run in the same order in both modes.
  if (mode === 'result') return <Result {...props} />;
  return (
    <TidyDestinations value={review.groups}>
      <section className={tool.tool} aria-label={driveText('tidy_up')} data-testid="drive-tidy">
        <div className={tool.body}>
          <Progress {...props} />
          {review.groups.map((group) => (
            <DriveTidyGroup key={group.key} group={group} applying={applying} commands={groupCommands} />
          ))}
          <LeftFiles left={review.left} applying={applying} commands={groupCommands} />
        </div>
        <MoveBar {...props} />
        {sentFile && myDriveId && (
          <DriveTidyFolderChooser
            file={sentFile}
            drives={drives}
            driveId={myDriveId}
            onSend={commands.onSend}
            onClose={() => setSentFile(null)}
          />
        )}
      </section>
    </TidyDestinations>
  );
}
