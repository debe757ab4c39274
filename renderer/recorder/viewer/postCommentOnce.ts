import { newIdempotencyKey } from '../../aiNotepad/service/newIdempotencyKey';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { Token } from '../../server/chatService/serviceAnswers';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import type { NewComment } from '../service/commentCalls';
import type { RecordingComment } from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';

interface Sent {
  comment: NewComment;
  key: string;
}

/**
 * Comments that the server may already have received, because there was no response. Keyed by recording, parent comment
 * and text.
 */
const unsure = new Map<string, Sent>();
atSessionEnd(() => unsure.clear());

/**
 * Posts a comment only once, even if the user retries after a lost response. The retry sends the original position in
 * the video, even if the video has played on.
 */
export async function postCommentOnce(
  token: Token,
  recordingId: number,
  comment: NewComment,
): Promise<RecordingComment> {
  const name = [recordingId, comment.parentCommentId, comment.body].join('\n');
  const sent = unsure.get(name) ?? { comment, key: newIdempotencyKey() };
  unsure.set(name, sent);
  try {
    const added = await repeatUntilKnown({
      tag: '[recorder/postComment]',
      send: () => recorderService.createComment(token, recordingId, sent.comment, sent.key),
    });
    unsure.delete(name);
    return added;
  } catch (failure) {
    if (isRefused(failure)) unsure.delete(name);
    throw failure;
  }
}
