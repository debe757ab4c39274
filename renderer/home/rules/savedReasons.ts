import { z } from 'zod';
import { savedEntries } from '../../foundation/session/savedEntries';
import { text } from '../../server/apiSchemas/schemaParts';

/** A reason that the user has begun to type, and the decision for which it is meant. */
const SavedReason = z.object({ step: z.enum(['approve', 'reject', 'dismiss']), reason: text });

export const { read: readSavedReason, keep: saveReason } = savedEntries('today.reasons', SavedReason);
