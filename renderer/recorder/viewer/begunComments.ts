import { keptEntries } from '../../foundation/session/keptEntries';
import { text } from '../../server/apiSchemas/schemaParts';

/** What is being written about recordings, and in answer to comments. */
export const begunComments = keptEntries('recordingComments', text);
