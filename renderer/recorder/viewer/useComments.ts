/*
 * Holds the comments of one recording for the viewer: loads them on mount, posts new ones and
 * deletes existing ones. After the server has accepted a change, the loaded list is updated in
 * place of a new request. Posts are also remembered outside the component, so that a viewer opened
 * again waits for a running post before it loads the list. Failures are logged and shown as a
 * toast instead of being thrown.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'react-redux';
import { log } from '../../foundation/log/log';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { sessionTokenOf } from '../recorderChecks';
import { recorderErrorMessage } from '../recorderLabels';
import type { NewComment } from '../service/commentCalls';
import type { RecordingComment } from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';
import { useDialogData } from '../useDialogData';
import { postCommentOnce } from './postCommentOnce';

/**
 * Without a parent, the comment goes to the end of the list. With one, it goes to the end of that
 * comment's replies, and the list keeps its content if the parent isn't in it.
 */
function withComment(comments: RecordingComment[], added: RecordingComment, parentId?: number): RecordingComment[] {
  if (parentId === undefined) return [...comments, added];
  return comments.map((comment) =>
    comment.id === parentId ? { ...comment, replies: [...(comment.replies ?? []), added] } : comment,
  );
}

/**
 * Looks at both levels, so the ID may belong to a comment or a reply. Removing a comment takes its
 * replies with it.
 */
const withoutComment = (comments: RecordingComment[], removedId: number): RecordingComment[] =>
  comments
    .filter(({ id }) => id !== removedId)
    .map((comment) => ({ ...comment, replies: comment.replies?.filter(({ id }) => id !== removedId) }));

/** The request for the last comment that the user has posted to a recording. Keyed by recording ID. */
const lastPosts = new Map<number, Promise<unknown>>();
// Keeps requests of one session from delaying the lists of the next.
atSessionEnd(() => lastPosts.clear());

export function useComments(recordingId: number) {
  const { getState } = useStore<RootState>();
  // Read from the store at each call, so that a request uses the token of that moment.
  const token = () => sessionTokenOf(getState);
  const { result, isLoading, failure, start, change } = useDialogData('[RecorderViewer/comments]', async () => {
    // The user may have closed the viewer while a comment was being posted, and opened it again. Without this, the
    // comment would be in the text box again, and could be posted twice.
    await lastPosts.get(recordingId)?.catch(() => {});
    return recorderService.listComments(token(), recordingId);
  });
  const [isPosting, setPosting] = useState(false);
  const [lastPosted, setLastPosted] = useState<number | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the viewer is created again for each recording
  useEffect(() => {
    void start();
  }, []);

  const fail = (tag: string, failure: unknown) => {
    log.error(tag, failure);
    // Falls back to a general text if there is no specific message for the failure.
    showToast(recorderErrorMessage(failure) ?? 'recorder_comment_failed', 'error');
  };
  // Resolves to whether the comment was posted and doesn't reject, so the caller must check the
  // result.
  const post = async (comment: NewComment): Promise<boolean> => {
    setPosting(true);
    try {
      const posting = postCommentOnce(token(), recordingId, comment);
      // Stored before the wait, so that a viewer opened in the meantime finds the request. A
      // settled promise may stay here, as waiting for it takes no time.
      lastPosts.set(recordingId, posting);
      const added = await posting;
      change((held) => ({ ...held, comments: withComment(held.comments, added, comment.parentCommentId) }));
      setLastPosted(added.id);
      showToast('recorder_comment_posted', 'success');
      return true;
    } catch (failure) {
      fail('[RecorderViewer/postComment]', failure);
      return false;
    } finally {
      setPosting(false);
    }
  };
  const remove = async (commentId: number) => {
    try {
      // The comment leaves the list only after this succeeds, so a failed deletion leaves it
      // visible.
      await recorderService.deleteComment(token(), recordingId, commentId);
      change((held) => ({ ...held, comments: withoutComment(held.comments, commentId) }));
    } catch (failure) {
      fail('[RecorderViewer/deleteComment]', failure);
    }
  };
  const comments = result?.comments ?? [];
  const reload = () => void start();
  // Commenting is off until the list has loaded, because the permission arrives with it.
  const canComment = result?.canComment ?? false;
  return { comments, canComment, isLoading, failure, reload, isPosting, lastPosted, post, remove };
}

export type Comments = ReturnType<typeof useComments>;
