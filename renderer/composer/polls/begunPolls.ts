import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';

/** Unfinished polls, keyed by room. They survive a restart, until the user posts them or closes the dialog. */
export const begunPolls = keptEntries(
  'polls',
  z.object({ question: z.string(), options: z.array(z.string()), allowMultiple: z.boolean() }),
);
