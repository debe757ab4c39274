import { z } from 'zod';
import { savedEntries } from '../../foundation/session/savedEntries';
import { text } from '../../server/apiSchemas/schemaParts';

/**
 * Edits that are not saved on the server yet, keyed by message. `before` is the text before the edit. If this text came
 * from an edit that the server had not accepted yet, `earlier` contains the texts before that.
 */
export const unfinishedEdits = savedEntries(
  'messageEdits',
  z.object({ roomId: z.number().nullish(), before: text, earlier: z.array(text).optional(), html: text }),
);
