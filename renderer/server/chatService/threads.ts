/*
 * Reads threads and mentions, and changes whether a thread is followed or read. A thread is
 * addressed by its room and its root together. The list functions turn their options into a query,
 * and without options they pass only undefined values to `buildQuery`.
 */
import { mentionListSchema, threadFollowSchema, threadListSchema, threadResponseSchema } from '../apiSchemas/messages';
import { chatV1 } from '../endpoints/chatV1';
import type { Id } from '../endpoints/pathParts';
import type { RoomReadOptions } from './rooms';
import { ask, buildQuery, sendWithoutResult, type Token } from './serviceAnswers';

export function showThread(
  token: Token,
  room: Id,
  root: Id,
  { beforeId, limit, markRead }: Pick<RoomReadOptions, 'beforeId' | 'limit' | 'markRead'> = {},
) {
  // Only an explicit false is passed on. True and undefined both become null, so the two can't be
  // told apart in the query.
  const query = buildQuery({ before_id: beforeId, limit, mark_read: markRead === false ? false : null });
  return ask(token, 'GET', chatV1.thread(room, root) + query, threadResponseSchema);
}

export const listThreads = (token: Token, { before, limit }: { before?: Id | null; limit?: number } = {}) =>
  ask(token, 'GET', chatV1.threads + buildQuery({ before, limit }), threadListSchema);

export const followThread = (token: Token, room: Id, root: Id) =>
  ask(token, 'POST', chatV1.threadFollow(room, root), threadFollowSchema);

/**
 * Uses the same address and answer schema as `followThread`; only the HTTP method differs.
 */
export const unfollowThread = (token: Token, room: Id, root: Id) =>
  ask(token, 'DELETE', chatV1.threadFollow(room, root), threadFollowSchema);

export const markThreadRead = (token: Token, room: Id, root: Id) =>
  sendWithoutResult(token, 'POST', chatV1.threadRead(room, root));

interface MentionListOptions {
  beforeId?: Id | null;
  limit?: number;
  roomId?: Id | null;
}

export const listMentions = (token: Token, { beforeId, limit, roomId }: MentionListOptions = {}) =>
  ask(token, 'GET', chatV1.mentions + buildQuery({ before_id: beforeId, limit, room_id: roomId }), mentionListSchema);
