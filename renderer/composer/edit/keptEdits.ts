import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';
import { text } from '../../server/apiSchemas/schemaParts';

/** Edits that the server doesn't have yet, keyed by message: the editor's HTML, and the text before the edit. */
export const keptEdits = keptEntries(
  'messageEdits',
  z.object({ roomId: z.number().nullish(), before: text, html: text }),
);
