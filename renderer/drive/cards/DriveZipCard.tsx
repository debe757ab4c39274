/*
 * Shows one zip as a card, from its preparation until it has been saved or has failed. The
 * `status` of the zip drives everything: the sentence, the progress bar, the buttons, and whether
 * the last button cancels or removes. Clicks only call the callbacks with the zip's ID, and the
 * card changes when a new `zip` arrives. The one piece of local state is whether the list of
 * left-out files is open.
 */
import { Alert, Button } from '@mantine/core';
import { useId, useState } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { translateFormat } from '../../foundation/text/translateFormat';
import { driveText } from '../text/driveText';
import { formatDriveSize } from '../text/formatDriveSize';
import { TransferProgress } from '../transfers/TransferProgress';
import type { DriveZip } from '../zips/driveZip';
import styles from './cards.module.css';
import { focusAfterRowRemoval } from './focusAfterRowRemoval';

interface DriveZipCardProps {
  zip: DriveZip;
  revealLabel: string;
  saveZip: (zipId: string) => void;
  cancelZip: (zipId: string) => void;
  removeZip: (zipId: string) => Promise<void> | void;
  revealZip: (zipId: string) => void;
}

/**
 * A zip has two separate percentages. With `progress` 30 and `saveProgress` 60, a zip that is
 * being prepared shows 30 and one that is being downloaded shows 60.
 */
const percentOf = ({ status, progress, saveProgress }: DriveZip) =>
  status === 'downloading' ? saveProgress : progress;

/**
 * The status is part of the text key, so a new status also needs a text named `drive_zip_` plus
 * that status. Name, size and percentage are passed for all statuses, even where the sentence
 * doesn't mention them.
 */
export function driveZipStatusText(zip: DriveZip): string {
  const { name, status, byteSize } = zip;
  return translateFormat(`drive_zip_${status}`, { name, size: formatDriveSize(byteSize), progress: percentOf(zip) });
}

/**
 * Reasons that have a text of their own. A reason added here needs a matching `zip_reason_` text.
 */
const zipLeftOutReasons = ['no_access', 'scan_pending', 'scan_infected', 'no_content', 'unreadable'];

/**
 * A reason that isn't in the list gets the text of 'unreadable', so an unknown value never ends up
 * in a text key.
 */
const reasonText = (reason: string) =>
  driveText(`zip_reason_${zipLeftOutReasons.includes(reason) ? reason : 'unreadable'}`);

function LeftOut({ leftOut, leftOutCount }: Pick<DriveZip, 'leftOut' | 'leftOutCount'>) {
  const [isOpen, setOpen] = useState(false);
  const listId = useId();
  // `leftOut` may hold fewer entries than were left out: with 3 entries and a count of 33, the
  // last row says that 30 more are missing.
  const more = leftOutCount - leftOut.length;
  return (
    <div>
      <button
        type="button"
        className={controls.link}
        aria-expanded={isOpen}
        aria-controls={isOpen ? listId : undefined}
        onClick={() => setOpen(!isOpen)}
      >
        {translateFormat('drive_zip_left_out', { count: leftOutCount })}
      </button>
      {isOpen && (
        <ul id={listId} className={styles.leftOut}>
          {leftOut.map(({ path, name, reason }) => {
            // Drops an empty path or a missing name together with its slash: '' and 'b.txt' give
            // 'b.txt', and 'Old' without a name gives 'Old'.
            const fullPath = [path, name].filter(Boolean).join('/');
            return (
              <li key={`${fullPath} ${reason}`}>
                {translateFormat('drive_zip_left_out_item', { path: fullPath, reason: reasonText(reason) })}
              </li>
            );
          })}
          {more > 0 && <li className={styles.muted}>{translateFormat('drive_zip_left_out_more', { count: more })}</li>}
        </ul>
      )}
    </div>
  );
}

export function DriveZipCard({ zip, revealLabel, saveZip, cancelZip, removeZip, revealZip }: DriveZipCardProps) {
  const { id, name, status, leftOut, leftOutCount, error, destinationId } = zip;
  // Decides between Cancel and Remove and shows the progress bar, which gets the percentage as
  // `loaded` out of a `size` of 100.
  const isRunning = status === 'preparing' || status === 'downloading';
  return (
    <div className={styles.card} data-transfer-row data-drive-zip={id}>
      <p className={styles.status} role="status">
        {driveZipStatusText(zip)}
      </p>
      {isRunning && <TransferProgress row={{ name, loaded: percentOf(zip), size: 100 }} />}
      {leftOutCount > 0 && <LeftOut leftOut={leftOut} leftOutCount={leftOutCount} />}
      {error && (
        <Alert color="yellow" role="alert">
          {error}
        </Alert>
      )}
      <div className={styles.actions}>
        {status === 'ready' && (
          <Button size="xs" onClick={() => saveZip(id)}>
            {driveText('zip_save')}
          </Button>
        )}
        {status === 'saved' && destinationId && (
          <Button size="xs" variant="default" onClick={() => revealZip(id)}>
            {revealLabel}
          </Button>
        )}
        <button
          type="button"
          className={controls.link}
          onClick={({ currentTarget }) => {
            // Only a removal makes the card disappear by this click's own promise, so only there
            // is the focus moved on. `focusAfterRowRemoval` finds the card through its
            // `data-transfer-row` attribute.
            if (isRunning) cancelZip(id);
            else void focusAfterRowRemoval(currentTarget, removeZip(id));
          }}
        >
          {driveText(isRunning ? 'cancel' : 'zip_remove')}
        </button>
      </div>
    </div>
  );
}
