import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';

/** Unfinished polls, keyed by room. Each is stored until it is posted or the user closes the dialog. */
export const begunPolls = keptEntries(
  'polls',
  z.object({ question: z.string(), options: z.array(z.string()), allowMultiple: z.boolean() }),
);
