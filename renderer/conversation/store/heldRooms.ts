import { atSessionEnd } from '../../foundation/session/sessionLife';

/** Rooms that the user has marked as unread. They stay unread on screen until the user opens them again. */
export const heldRooms = new Set<string>();
atSessionEnd(() => heldRooms.clear());
