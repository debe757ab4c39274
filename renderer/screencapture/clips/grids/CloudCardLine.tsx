/*
 * Renders the line of details below a recording's name. The checks run from the most to the least
 * restrictive state: a deleted recording shows when it will be purged, an unfinished or failed one
 * shows its status, and only a ready one shows length, owner, statistics and comments.
 */
import { VisuallyHidden } from '@mantine/core';
import { MessageSquare, Trash2 } from 'lucide-react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import { recordingFigures, recordingLength } from '../../../recorder/library/recordingFigures';
import type { RecordingEngagement } from '../../../recorder/recorderSlice';
import { recorderCount } from '../../../recorder/recorderText';
import type { Recording } from '../../../recorder/service/recorderRecords';
import styles from './grids.module.css';

interface CloudCardLineProps {
  recording: Recording;
  engagement?: RecordingEngagement;
  showsOwner: boolean;
  onComments: () => void;
}

/**
 * Tests the type and not the truth of the value, so 0 days still gives the countdown text. A
 * missing number gives the general recycle bin text.
 */
function purgeText({ days_until_purge: days }: Recording): string {
  return typeof days === 'number'
    ? recorderCount('recorder_purges_in_days', days)
    : translator.__('recorder_in_recycle_bin');
}

export function CloudCardLine({ recording, engagement, showsOwner, onComments }: CloudCardLineProps) {
  const { deleted, status, duration_seconds: duration, owner } = recording;
  // Comes before the status check, so a failed recording in the recycle bin shows the purge text
  // and not its failure.
  if (deleted) {
    return (
      <p className={styles.line}>
        <Icon icon={Trash2} size={13} /> {purgeText(recording)}
      </p>
    );
  }
  // Any status other than "ready" and "failed" counts as processing, including one that this code
  // doesn't know.
  if (status !== 'ready') {
    return (
      <p className={styles.line}>
        {translator.__(status === 'failed' ? 'recorder_status_failed' : 'recorder_processing')}
      </p>
    );
  }
  const { stats, comments } = recordingFigures(recording, engagement);
  // Empty for a zero or missing duration, in which case the length is left out below. A duration
  // of 65 seconds gives 1:05.
  const length = recordingLength(duration);
  return (
    <p className={styles.line}>
      {length && <span>{length}</span>}
      {showsOwner && owner?.name && (
        <span className={styles.owner} dir="auto" title={owner.name}>
          {owner.name}
        </span>
      )}
      {stats.map(({ icon, label, value }) => (
        <span key={label} title={translator.__(label)}>
          <Icon icon={icon} size={13} />
          <VisuallyHidden>{translator.__(label)}</VisuallyHidden>
          {value}
        </span>
      ))}
      {comments > 0 && (
        <button
          type="button"
          className={`${controls.iconButton} ${styles.comments}`}
          title={translator.__('recorder_comments')}
          aria-label={`${translator.__('recorder_comments')} ${comments}`}
          onClick={onComments}
        >
          <Icon icon={MessageSquare} size={13} />
          {comments}
        </button>
      )}
    </p>
  );
}
