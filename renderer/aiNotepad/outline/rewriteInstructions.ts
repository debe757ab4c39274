import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';

const Instructions = z.object({ id: z.string(), value: z.string().min(1) });

export const rewriteInstructions = keptEntries('rewriteInstructions', Instructions);
