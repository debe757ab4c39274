/*
 * Reads room and user IDs from events, whether they are spelled in snake case or camel case.
 */
import type { Payload } from '../../server/chatAdapters/valueRules';

type Id = string | number;

/**
 * 0 and '' become null, so `{ room_id: 0, roomId: 5 }` gives 5.
 */
const idOrNull = (value: unknown): Id | null =>
  (typeof value === 'number' || typeof value === 'string') && value ? value : null;

export const eventRoomId = ({ room_id: sent, roomId }: Payload): Id | null => idOrNull(sent) ?? idOrNull(roomId);

export const eventUserId = ({ user_id: sent, userId }: Payload): Id | null => idOrNull(sent) ?? idOrNull(userId);
