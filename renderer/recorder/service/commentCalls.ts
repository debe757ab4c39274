/*
 * Lists, creates and deletes comments on a recording. Listing and creating go through
 * `requestRecorderData`, which checks the answer against a schema, while deleting goes through
 * `sendRecorderCommand`, which needs some answer but doesn't check its shape. All three convert
 * failures to a `RecorderApiError`.
 */
import { z } from 'zod';
import { recordingCommentSchema, recordingCommentsSchema } from '../../server/apiSchemas/recorder';
import type { Id } from '../../server/endpoints/pathParts';
import { recorderV1 } from '../../server/endpoints/recorderV1';
import type { RecordingComment } from './recorderRecords';
import { requestRecorderData, sendRecorderCommand, type Token } from './recorderRequest';

const newCommentSchema = z.looseObject({ comment: recordingCommentSchema });

export async function listComments(token: Token, id: Id) {
  const path = recorderV1.comments(id);
  const response = await requestRecorderData('listComments', recordingCommentsSchema, token, 'GET', path);
  // Commenting counts as allowed unless the server says false, so a missing `can_comment` gives
  // true.
  return { comments: response.comments, canComment: response.can_comment !== false };
}

export interface NewComment {
  body: string;
  /** Position in the recording to which the comment refers. Missing when it refers to the whole recording. */
  anchorSeconds?: number;
  parentCommentId?: number;
}

/**
 * To repeat a failed attempt, pass the same `key` again. The default creates a new one on each
 * call.
 */
export async function createComment(
  token: Token,
  id: Id,
  comment: NewComment,
  key: string | true = true,
): Promise<RecordingComment> {
  const { body: text, anchorSeconds = -1, parentCommentId } = comment;
  // A missing position becomes -1 and then undefined, as does any negative one. Zero passes the
  // check, so a comment at the very start keeps its position. 12.7 becomes 12.
  const body = {
    body: text,
    anchor_seconds: anchorSeconds >= 0 ? Math.floor(anchorSeconds) : undefined,
    parent_comment_id: parentCommentId,
  };
  const request = { body, key };
  const path = recorderV1.comments(id);
  return (await requestRecorderData('createComment', newCommentSchema, token, 'POST', path, request)).comment;
}

export const deleteComment = (token: Token, id: Id, commentId: Id): Promise<void> =>
  sendRecorderCommand('deleteComment', token, 'DELETE', recorderV1.comment(id, commentId));
