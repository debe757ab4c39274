import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';

/** A person's own words for how the AI is to write a section anew. */
const Instructions = z.object({ id: z.string(), value: z.string().min(1) });

export const rewriteInstructions = keptEntries('rewriteInstructions', Instructions);
