import { z } from 'zod';
import { keptEntries } from '../../foundation/session/keptEntries';
import { text } from '../../server/apiSchemas/schemaParts';

/** Corrections that the server doesn't have yet, by message: the editor's HTML, and the text that the person began from. */
export const keptEdits = keptEntries(
  'messageEdits',
  z.object({ roomId: z.number().nullish(), before: text, html: text }),
);
