/*
 * Tells whether a person has given a reaction. The ID must be a number, because includes doesn't
 * match "7" with 7.
 */
import type { Reaction } from '../../server/chatAdapters/records';

export const hasReacted = (reactions: readonly Reaction[], key: string, person: number): boolean =>
  reactions.some((reaction) => reaction.key === key && reaction.user_ids.includes(person));
