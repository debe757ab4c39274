/*
 * Loads the members of a room and reduces them to their numeric user ids.
 */
import { isPayload, type Payload } from '../server/chatAdapters/valueRules';
import { chatService } from '../server/chatService/chatService';
import type { Token } from '../server/chatService/serviceAnswers';
import { requireResponse } from '../server/requireResponse';

export async function memberIdsOf(token: Token, roomId: string | number): Promise<number[]> {
  const members = requireResponse(await chatService.listMembers(token, roomId)) as readonly Payload[];
  // The id is either in `user_id` or inside a nested `user`. A member with neither becomes
  // `Number(null)`, which is 0, and is dropped by the filter, as is NaN.
  return members.map(({ user_id: id, user }) => Number(id ?? (isPayload(user) ? user.id : null))).filter(Boolean);
}
