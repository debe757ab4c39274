import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';
import { text } from '../../server/apiSchemas/schemaParts';

const LeftRoom = z.object({ roomId: z.number(), name: text, body: text, at: z.number() });
export type LeftRoom = z.infer<typeof LeftRoom>;

/**
 * Rooms that the person is no longer in, where something was being written: the room's name, and what stood in its own box,
 * in mention markup.
 */
export const leftRooms = keptEntries('leftRooms', LeftRoom);
export const placeOfRoom = (roomId: number) => `room ${roomId}`;
