import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';
import { text } from '../../server/apiSchemas/schemaParts';

/** Edits that are not saved on the server yet, keyed by message. `before` is the text before the edit. */
export const keptEdits = keptEntries(
  'messageEdits',
  z.object({ roomId: z.number().nullish(), before: text, html: text }),
);
