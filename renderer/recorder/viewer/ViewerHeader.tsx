/*
 * Renders the top of the viewer: an icon for the kind of recording, the title with its visibility
 * badge, a line of facts and the close button. It also works before there is a recording, showing
 * a general title and no facts. Each fact is left out on its own if its value is missing.
 */
import { Modal } from '@mantine/core';
import { Eye, Image, Video } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { DateTime } from '../../foundation/dates/DateTime';
import { translator } from '../../foundation/text/translator';
import { RecorderVisibilityBadge } from '../library/RecorderVisibilityBadge';
import type { Recording } from '../service/recorderRecords';
import { formatRecordingTime } from '../watchedTime';
import styles from './viewer.module.css';

interface ViewerHeaderProps {
  recording: Recording | null;
  /** Length of the recording in seconds, as reported by the player. */
  duration: number | null;
}

export function ViewerHeader({ recording, duration }: ViewerHeaderProps) {
  // An empty title falls back to the general one too, not only a missing title.
  const title = recording?.title || translator.__('recorder_view');
  // A missing or unreadable date becomes NaN, which is checked below before the date is formatted.
  const capturedAt = Date.parse(recording?.captured_at ?? '');
  // The player's length wins over the stored one. With a duration of null and duration_seconds of
  // 65, the header shows 1:05. A length of 0 is not shown.
  const seconds = duration ?? recording?.duration_seconds;
  return (
    <Modal.Header className={styles.header}>
      <Icon icon={recording?.kind === 'screenshot' ? Image : Video} className={styles.kind} />
      <div className={styles.heading}>
        <Modal.Title className={styles.title}>
          <span dir="auto" title={title}>
            {title}
          </span>
          <RecorderVisibilityBadge visibility={recording?.visibility} className={styles.badge} />
        </Modal.Title>
        {recording && (
          <p className={styles.facts}>
            {recording.owner?.name && <span dir="auto">{recording.owner.name}</span>}
            {!Number.isNaN(capturedAt) && <span>{new DateTime(capturedAt).showDateAndTime()}</span>}
            {Boolean(seconds) && <span>{formatRecordingTime(seconds)}</span>}
            {typeof recording.views_count === 'number' && (
              <span className={styles.views}>
                <Icon icon={Eye} size={14} /> {recording.views_count}
              </span>
            )}
          </p>
        )}
      </div>
      <Modal.CloseButton aria-label={translator.__('close_word')} />
    </Modal.Header>
  );
}
