import { atSessionEnd } from '../../foundation/session/sessionLife';

/** Rooms that the user has marked as unread. They aren't marked as read just because they are open. */
export const markedUnreadRooms = new Set<string>();
atSessionEnd(() => markedUnreadRooms.clear());
