/*
 * Draws a file that can be moved: a checkbox, a name that opens the preview, a note about changed
 * access, and the menu for other destinations. The row keeps no state of its own. It adds the
 * file's id to what the user does and passes this to `commands`, and the result arrives as a new
 * `row`. Because a list can hold thousands of files, the exported row is memoized with its own
 * comparison, which relies on `commands` staying the same object between renders.
 */
import { TriangleAlert } from 'lucide-react';
import { memo } from 'react';
import { shallowEqual } from 'react-redux';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { Spinner } from '../../../foundation/controls/Spinner';
import { translateFormat } from '../../../foundation/text/translateFormat';
import { focusAfterRowRemoval } from '../../cards/focusAfterRowRemoval';
import tool from '../../cards/tool.module.css';
import { DriveIcon } from '../../text/DriveIcon';
import { driveText } from '../../text/driveText';
import { fileNameIcon } from '../../text/fileNameIcon';
import type { TidyReviewRow } from '../tidyReview';
import { DriveTidyMoveMenu, type TidyMoveCommands } from './DriveTidyMoveMenu';
import styles from './DriveTidyView.module.css';
import { tidyCountText } from './tidyTexts';

export interface TidyRowCommands extends TidyMoveCommands {
  onTick: (fileId: string, ticked: boolean) => void;
  onRetryAccess: (fileId: string) => void;
  onPreview: (fileId: string, name: string) => void;
}

interface NameButtonProps {
  id: string;
  name: string;
  onPreview: TidyRowCommands['onPreview'];
}

/**
 * Also used for the files that stay in their folder, so it takes only an id, a name and the
 * handler instead of a whole row.
 */
export const DriveTidyNameButton = ({ id, name, onPreview }: NameButtonProps) => (
  <button
    type="button"
    className={`${tool.file} ${tool.name}`}
    data-tidy-preview={id}
    title={name}
    aria-label={translateFormat('drive_tidy_preview_file', { name })}
    dir="auto"
    onClick={() => onPreview(id, name)}
  >
    {name}
  </button>
);

const Warning = ({ text }: { text: string }) => (
  <span className={styles.accessChange}>
    <Icon icon={TriangleAlert} size={14} />
    {text}
  </span>
);

interface AccessBadgeProps {
  access: TidyReviewRow['access'];
  onRetry: () => void;
}

/** Shows how many people would gain or lose access to a file if it were moved. */
function DriveTidyAccessBadge({ access: { status, gains, loses, capped }, onRetry }: AccessBadgeProps) {
  // While the check runs, the counts are not shown, because `gains` and `loses` count only once
  // neither this status nor "failed" applies.
  if (status === 'checking') {
    return (
      <span className={styles.checking} role="status">
        <Spinner size={12} />
        {driveText('checking_access')}
      </span>
    );
  }
  if (status === 'failed') {
    return (
      <span className={styles.accessFailed}>
        {driveText('tidy_access_failed')}{' '}
        <button
          type="button"
          className={controls.link}
          onClick={({ currentTarget }) => {
            // The "Retry" button disappears while the access is checked, so another button gets the keyboard focus.
            void focusAfterRowRemoval(currentTarget);
            // Called second, so that `focusAfterRowRemoval` receives the button while it is still
            // part of the list.
            onRetry();
          }}
        >
          {driveText('retry')}
        </button>
      </span>
    );
  }
  // Nothing is shown if nobody gains or loses access. With 4 gains and 1 loss, both warnings
  // appear; with 4 gains and no loss, only the first.
  if (gains + loses === 0) return null;
  // One flag covers both counts: if `capped` is set, gains and losses both use the `_capped`
  // wording.
  const suffix = capped ? '_capped' : '';
  return (
    <span className={styles.accessChanges}>
      {gains > 0 && <Warning text={tidyCountText(`gains${suffix}`, gains)} />}
      {loses > 0 && <Warning text={tidyCountText(`loses${suffix}`, loses)} />}
    </span>
  );
}

interface DriveTidyRowProps {
  row: TidyReviewRow;
  groupKey: string;
  applying: boolean;
  commands: TidyRowCommands;
}

/**
 * The checkbox stays disabled until the access status is "known", so a file can't be ticked while
 * its check is running or after it failed. The menu depends only on `applying`, so such a file can
 * still be sent elsewhere.
 */
function Row({ row, groupKey, applying, commands }: DriveTidyRowProps) {
  const { id, name, ticked, access } = row;
  const { onTick, onRetryAccess, onPreview, onSend, onChooseFolder } = commands;
  return (
    <li className={tool.row} data-tidy-file={id}>
      <input
        type="checkbox"
        className={tool.check}
        aria-label={translateFormat('drive_tidy_move_file', { name })}
        checked={ticked}
        disabled={applying || access.status !== 'known'}
        onChange={({ currentTarget }) => onTick(id, currentTarget.checked)}
      />
      <DriveIcon name={fileNameIcon(name)} />
      <div className={styles.file}>
        <DriveTidyNameButton id={id} name={name} onPreview={onPreview} />
        <DriveTidyAccessBadge access={access} onRetry={() => onRetryAccess(id)} />
      </div>
      <DriveTidyMoveMenu
        id={id}
        name={name}
        currentKey={groupKey}
        disabled={applying}
        onSend={onSend}
        onChooseFolder={onChooseFolder}
      />
    </li>
  );
}

/**
 * The row of a file that can be moved. After any change, all rows get new objects as props. Their contents are
 * compared, so that only changed rows are rendered again.
 */
export const DriveTidyRow = memo(Row, ({ row, ...others }, { row: nextRow, ...nextOthers }) => {
  // `access` is a nested object, so `shallowEqual` on the whole row would compare it by reference
  // and find a difference each time. It is taken out and compared by its own fields. A further
  // nested object in the row would need the same treatment.
  const { access, ...file } = row;
  const { access: nextAccess, ...nextFile } = nextRow;
  return shallowEqual(others, nextOthers) && shallowEqual(file, nextFile) && shallowEqual(access, nextAccess);
});
