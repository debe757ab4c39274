import type { Membership, Room } from '../company/records';
import { refuse } from '../http/refuse';
import { capabilities } from './roomPayload';

export const SENDING_FORBIDDEN = 'You can’t send messages here.';

/**
 * True when the person can write in the room, or in its threads if `inThread` is true. `membership` is undefined for
 * people who have left.
 */
export function canWriteInRoom(room: Room, membership: Membership | undefined, inThread = false): boolean {
  if (!membership || room.deleted) return false;
  const may = capabilities(room, membership);
  return inThread ? may.can_reply_in_thread : may.can_send_im;
}

export function checkCanWrite(room: Room, membership: Membership, inThread = false): void {
  if (canWriteInRoom(room, membership, inThread)) return;
  refuse(403, room.archivedAt === null ? 'forbidden' : 'room_archived', SENDING_FORBIDDEN);
}
