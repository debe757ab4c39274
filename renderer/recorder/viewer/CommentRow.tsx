/*
 * Renders one comment or reply with its author, age and text, and adds buttons for its position in
 * the video and for deletion where the record has them. Both actions are handed to the parent, and
 * the row itself only keeps whether its deletion is running. CommentsPane uses it for top-level
 * comments and for their replies.
 */
import { Play, X } from 'lucide-react';
import { useState } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { translator } from '../../foundation/text/translator';
import { formatRecorderAgo } from '../library/formatRecorderAgo';
import { recorderText } from '../recorderText';
import type { RecordingReply } from '../service/recorderRecords';
import { formatRecordingTime } from '../watchedTime';
import styles from './viewer.module.css';

interface CommentRowProps {
  comment: RecordingReply;
  onSeek?: (seconds: number) => void;
  /** Resolves when the server has responded. */
  onDelete: (commentId: number) => Promise<void>;
}

export function CommentRow({ comment, onSeek, onDelete }: CommentRowProps) {
  // The anchor is tested by type below, not by truthiness, so a comment at 0 seconds still gets
  // its time button. Deletion needs exactly `true`, so a missing value hides that button.
  const { id, author, body, created_at: createdAt, anchor_seconds: anchor, can_delete: canDelete } = comment;
  const label = translator.__('recorder_delete_comment');
  const [isLeaving, setLeaving] = useState(false);
  const remove = async () => {
    setLeaving(true);
    // The button stays disabled until the server has responded. If the row is still there
    // afterwards, it can be clicked again.
    await onDelete(id);
    setLeaving(false);
  };
  return (
    <div className={styles.comment}>
      <header>
        <strong dir="auto">{author?.name || translator.__('recorder_someone')}</strong>
        <time dateTime={createdAt ?? undefined}>{formatRecorderAgo(createdAt)}</time>
        {typeof anchor === 'number' && (
          <button type="button" className={styles.anchor} disabled={!onSeek} onClick={() => onSeek?.(anchor)}>
            <Icon icon={Play} size={11} fill="currentcolor" />
            {recorderText('recorder_at_time', { t: formatRecordingTime(anchor) })}
          </button>
        )}
        {canDelete === true && (
          <button
            type="button"
            className={`${controls.iconButton} ${controls.small} ${styles.remove}`}
            title={label}
            aria-label={label}
            // Otherwise, users would click again on a slow network, and delete the next comment, which has moved here.
            disabled={isLeaving}
            onClick={onSingleClick(() => void remove())}
          >
            <Icon icon={X} size={14} />
          </button>
        )}
      </header>
      <p dir="auto">{body}</p>
    </div>
  );
}
