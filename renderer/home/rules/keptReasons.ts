import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';
import { text } from '../../server/apiSchemas/schemaParts';

/** A reason that the user has begun to type, and the decision for which it is meant. */
const KeptReason = z.object({ step: z.enum(['approve', 'reject', 'dismiss']), reason: text });

export const { read: readKeptReason, keep: keepReason } = keptEntries('today.reasons', KeptReason);
