import { newIdempotencyKey } from '../../aiNotepad/service/newIdempotencyKey';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { Token } from '../../server/chatService/serviceAnswers';
import { isRefused } from '../../server/lostAnswers/fateOf';
import { repeatUntilKnown } from '../../server/lostAnswers/sendUntilKnown';
import type { NewComment } from '../service/commentCalls';
import type { RecordingComment } from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';

interface Sent {
  comment: NewComment;
  key: string;
}

/** Comments of which nobody knows whether they have arrived, by their place and words. */
const unsure = new Map<string, Sent>();
atSessionEnd(() => unsure.clear());

/**
 * Posts a comment that stands there once, however often it is sent: also when the person tries again after a failure. The
 * film may have played on by then, so it goes as it was first sent.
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
