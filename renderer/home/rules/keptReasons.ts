import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';
import { text } from '../../server/apiSchemas/schemaParts';

/** The unfinished reason for a decision, and the decision for which it was written. */
const KeptReason = z.object({ step: z.enum(['approve', 'reject', 'dismiss']), reason: text });

export const { read: readKeptReason, keep: keepReason } = keptEntries('today.reasons', KeptReason);
