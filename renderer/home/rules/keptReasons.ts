import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';
import { text } from '../../server/apiSchemas/schemaParts';

/** A reason that was begun, by its row, and for which step of the row's drawer. */
const KeptReason = z.object({ step: z.enum(['approve', 'reject', 'dismiss']), reason: text });

export const { read: readKeptReason, keep: keepReason } = keptEntries('today.reasons', KeptReason);
