import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';
import { text } from '../../server/apiSchemas/schemaParts';

/** What is being written about recordings, and in answer to comments. */
export const begunComments = keptEntries('recordingComments', text);

export const replyPlace = (recordingId: number, commentId: number | '') => `${recordingId}/${commentId}`;

/** Where replies are begun to other comments on the recording than these: somebody has deleted those. */
export function strayReplies(recordingId: number, comments: readonly { id: number }[]): string[] {
  const known = new Set(comments.map(({ id }) => replyPlace(recordingId, id)));
  const places = begunComments.places(keptAccount() ?? '');
  return places.filter((place) => place.startsWith(replyPlace(recordingId, '')) && !known.has(place));
}

/** Where each film stood, in seconds, when the first letter of its comment was written. */
export const begunMoments = keptEntries('recordingCommentMoments', text);
