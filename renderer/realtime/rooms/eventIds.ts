import type { Payload } from '../../server/chatAdapters/valueRules';

type Id = string | number;

const idOrNull = (value: unknown): Id | null =>
  (typeof value === 'number' || typeof value === 'string') && value ? value : null;

/** The room that an event is about. */
export const eventRoomId = ({ room_id: sent, roomId }: Payload): Id | null => idOrNull(sent) ?? idOrNull(roomId);

/** The person whom an event is about. */
export const eventUserId = ({ user_id: sent, userId }: Payload): Id | null => idOrNull(sent) ?? idOrNull(userId);
