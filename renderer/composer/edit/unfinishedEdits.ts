import { z } from 'zod';
import { savedEntries } from '../../foundation/session/savedEntries';
import { text } from '../../server/apiSchemas/schemaParts';

/** Edits that are not saved on the server yet, keyed by message. `before` is the text before the edit. */
export const unfinishedEdits = savedEntries(
  'messageEdits',
  z.object({ roomId: z.number().nullish(), before: text, html: text }),
);
