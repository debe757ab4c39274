/*
 * Shows the discussion of a recording: the comments with their replies, a reply field under each
 * comment, and the composer at the bottom. The data and the requests come from the `comments`
 * object of the parent, so posting and deleting go through its `post` and `remove`. All the fields
 * share one `isPosting`, so a request from one of them blocks sending in the others as well.
 */
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import { LoadFailure } from '../LoadFailure';
import type { Recording } from '../service/recorderRecords';
import { CommentComposer } from './CommentComposer';
import { CommentRow } from './CommentRow';
import type { Playback } from './Playback';
import { ReplyBox } from './ReplyBox';
import { orphanedReplies, replyKey } from './unfinishedComments';
import type { Comments } from './useComments';
import styles from './viewer.module.css';

interface CommentsPaneProps {
  recording: Recording;
  comments: Comments;
  playback: Playback;
  isAnchored: boolean;
  onAnchored: (isAnchored: boolean) => void;
  onSeek?: (seconds: number) => void;
}

/**
 * Kept outside the component so that the function stays the same between renders. React calls a
 * ref again when its function changes, so an inline one would scroll back to the posted comment on
 * every render. React also passes null when the element goes away.
 */
const bringIntoView = (comment: HTMLElement | null) => comment?.scrollIntoView?.({ block: 'nearest' });

export function CommentsPane(props: CommentsPaneProps) {
  const { recording, comments, playback, isAnchored, onAnchored, onSeek } = props;
  const { comments: list, isLoading, failure, reload, isPosting, lastPosted, post, remove } = comments;
  // A deleted recording can still be read, but it loses the composer and the reply fields.
  const canComment = comments.canComment && !recording.deleted;
  // Unfinished replies whose comment is gone. They are posted without a parent, so they become
  // top-level comments.
  const stray = canComment ? orphanedReplies(recording.id, list) : [];
  return (
    <div className={styles.talk}>
      <div className={styles.comments}>
        {isLoading && list.length === 0 && <Spinner label={translator.__('recorder_loading')} />}
        {failure !== null && <LoadFailure text="recorder_comments_failed" failure={failure} onRetry={reload} />}
        {!isLoading && failure === null && list.length === 0 && stray.length === 0 && (
          <p className={styles.none}>
            {translator.__(canComment ? 'recorder_no_comments' : 'recorder_no_comments_readonly')}
          </p>
        )}
        {list.map((comment) => (
          <article key={comment.id} ref={comment.id === lastPosted ? bringIntoView : null}>
            <CommentRow comment={comment} onSeek={onSeek} onDelete={remove} />
            <div className={styles.replies}>
              {comment.replies?.map((reply) => (
                <CommentRow key={reply.id} comment={reply} onSeek={onSeek} onDelete={remove} />
              ))}
              {canComment && (
                <ReplyBox
                  place={replyKey(recording.id, comment.id)}
                  isPosting={isPosting}
                  onPost={(body) => post({ body, parentCommentId: comment.id })}
                />
              )}
            </div>
          </article>
        ))}
        {stray.map((place) => (
          <ReplyBox key={place} isStray place={place} isPosting={isPosting} onPost={(body) => post({ body })} />
        ))}
      </div>
      {canComment && (
        <CommentComposer
          recordingId={recording.id}
          playback={recording.kind === 'video' ? playback : null}
          isPosting={isPosting}
          isAnchored={isAnchored}
          onAnchored={onAnchored}
          onPost={post}
        />
      )}
    </div>
  );
}
