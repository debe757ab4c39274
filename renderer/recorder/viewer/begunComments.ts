import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';
import { text } from '../../server/apiSchemas/schemaParts';

/** Unfinished comments on recordings, and unfinished replies to comments. */
export const begunComments = keptEntries('recordingComments', text);

export const replyPlace = (recordingId: number, commentId: number | '') => `${recordingId}/${commentId}`;

/** Returns the keys of unfinished replies whose comments were deleted. */
export function strayReplies(recordingId: number, comments: readonly { id: number }[]): string[] {
  const known = new Set(comments.map(({ id }) => replyPlace(recordingId, id)));
  const places = begunComments.places(keptAccount() ?? '');
  return places.filter((place) => place.startsWith(replyPlace(recordingId, '')) && !known.has(place));
}

/** For each unfinished comment, the position in the video to which it refers, in seconds. */
export const begunMoments = keptEntries('recordingCommentMoments', text);
