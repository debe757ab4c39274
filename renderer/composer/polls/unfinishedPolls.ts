import { z } from 'zod';
import { savedEntries } from '../../foundation/session/savedEntries';

/** Unfinished polls, keyed by room. They survive a restart, until the user posts them or closes the dialog. */
export const unfinishedPolls = savedEntries(
  'polls',
  z.object({ question: z.string(), options: z.array(z.string()), allowMultiple: z.boolean() }),
);
