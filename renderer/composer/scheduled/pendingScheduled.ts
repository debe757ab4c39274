import { z } from 'zod';
import { savedEntries } from '../../foundation/session/savedEntries';
import { text } from '../../server/apiSchemas/schemaParts';

const Awaited = z.object({ chatId: text, roomId: z.number(), ids: z.array(z.number()) });

/**
 * IDs of the messages that are still scheduled in each room. They are stored, so that the user is told about a failed
 * message even after a restart.
 */
export const pendingScheduled = savedEntries('awaitedScheduled', Awaited, 100);
