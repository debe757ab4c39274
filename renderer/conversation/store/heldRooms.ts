import { atSessionEnd } from '../../foundation/session/sessionLife';

/** Rooms that the person has marked unread: looking at them changes nothing until they are opened again. */
export const heldRooms = new Set<string>();
atSessionEnd(() => heldRooms.clear());
