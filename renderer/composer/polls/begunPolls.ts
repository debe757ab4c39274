import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';

/** What the form of a poll holds in each room, until the poll is posted or the person closes it. */
export const begunPolls = keptEntries(
  'polls',
  z.object({ question: z.string(), options: z.array(z.string()), allowMultiple: z.boolean() }),
);
