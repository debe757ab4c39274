import type { Membership, Room } from '../company/records';
import { refuse } from '../http/refuse';
import { capabilities } from './roomPayload';

export const NOT_HERE = 'You can’t send messages here.';

/**
 * True when the person can write in the room, or in its threads if `inThread` is true. `membership` is undefined for
 * people who have left.
 */
export function mayWrite(room: Room, membership: Membership | undefined, inThread = false): boolean {
  if (!membership || room.deleted) return false;
  const may = capabilities(room, membership);
  return inThread ? may.can_reply_in_thread : may.can_send_im;
}

export function checkMayWrite(room: Room, membership: Membership, inThread = false): void {
  if (mayWrite(room, membership, inThread)) return;
  refuse(403, room.archivedAt === null ? 'forbidden' : 'room_archived', NOT_HERE);
}
