/*
 * Describes an entry as an ID with a non-empty text, and hands that schema to `savedEntries`.
 */
import { z } from 'zod';
import { savedEntries } from '../../foundation/session/savedEntries';

const Instructions = z.object({ id: z.string(), value: z.string().min(1) });

export const rewriteInstructions = savedEntries('rewriteInstructions', Instructions);
