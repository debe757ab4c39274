import { currentAccountKey } from '../../composer/unsent/composerDb';
import { savedEntries } from '../../foundation/session/savedEntries';
import { text } from '../../server/apiSchemas/schemaParts';

/** Unfinished comments on recordings, and unfinished replies to comments. */
export const unfinishedComments = savedEntries('recordingComments', text);

export const replyKey = (recordingId: number, commentId: number | '') => `${recordingId}/${commentId}`;

/** Returns the keys of unfinished replies whose comments were deleted. */
export function orphanedReplies(recordingId: number, comments: readonly { id: number }[]): string[] {
  const known = new Set(comments.map(({ id }) => replyKey(recordingId, id)));
  const places = unfinishedComments.places(currentAccountKey() ?? '');
  return places.filter((place) => place.startsWith(replyKey(recordingId, '')) && !known.has(place));
}

/** For each unfinished comment, the position in the video to which it refers, in seconds. */
export const unfinishedCommentPositions = savedEntries('recordingCommentMoments', text);
