/*
 * Renders the status row shown for a run of two drive tools, the tidy-up and the removal of
 * duplicates. Both exported components hand their `notice` to one shared row and differ only in
 * test ID, icon and the function that turns the notice into a sentence. The row keeps no state:
 * status, counts and callbacks come from `notice`, so its supplier decides when the row changes or
 * goes away.
 */
import { Button } from '@mantine/core';
import { X } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import type { ReceiptNotice } from '../panel/driveNotices';
import { DriveIcon } from '../text/DriveIcon';
import { driveText } from '../text/driveText';
import styles from './cards.module.css';
import { duplicatesNoticeText, tidyNoticeText } from './noticeTexts';

interface DriveReceiptNoticeProps {
  testId: string;
  icon: string;
  text: string;
  notice: ReceiptNotice;
}

/** Shows the progress and the result of a tidy-up or of the removal of duplicates, with an Undo button. */
function DriveReceiptNotice({ testId, icon, text, notice }: DriveReceiptNoticeProps) {
  // `busy` disables both Undo and the dismiss button, while being offline disables Undo alone, so
  // a notice can still be dismissed without a connection.
  const { status, skipped, canUndo, busy, online, onUndo, onShowSkipped, onDismiss } = notice;
  // While this is true, a spinner replaces the icon and no button is rendered, whatever `skipped`
  // and `canUndo` say. A failed run with one skipped file and `canUndo` set offers all three
  // buttons.
  const isWorking = status === 'applying' || status === 'undoing';
  return (
    <div className={styles.notice} role="status" data-testid={testId}>
      {isWorking ? <Spinner size={16} /> : <DriveIcon name={icon} size={16} />}
      <span className={styles.noticeText}>{text}</span>
      {!isWorking && (
        <>
          {skipped > 0 && (
            <button type="button" className={controls.link} onClick={onShowSkipped}>
              {driveText('tidy_show_skipped')}
            </button>
          )}
          {canUndo && (
            <Button size="compact-sm" variant="default" disabled={busy || !online} onClick={onUndo}>
              {driveText('undo')}
            </Button>
          )}
          <button
            type="button"
            className={`${controls.iconButton} ${controls.small}`}
            title={driveText('tidy_dismiss')}
            aria-label={driveText('tidy_dismiss')}
            disabled={busy}
            onClick={onDismiss}
          >
            <Icon icon={X} size={16} />
          </button>
        </>
      )}
    </div>
  );
}

export const DriveTidyNotice = ({ notice }: { notice: ReceiptNotice }) => (
  <DriveReceiptNotice
    testId="drive-tidy-notice"
    icon="wand-magic-sparkles"
    text={tidyNoticeText(notice)}
    notice={notice}
  />
);

export const DriveDuplicatesNotice = ({ notice }: { notice: ReceiptNotice }) => (
  <DriveReceiptNotice
    testId="drive-duplicates-notice"
    icon="clone"
    text={duplicatesNoticeText(notice)}
    notice={notice}
  />
);
