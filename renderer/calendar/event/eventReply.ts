import { z } from 'zod';
import { text } from '../../server/apiSchemas/schemaParts';

/** What a reply counts for. */
const ReplyScope = z.enum(['occurrence', 'series']);
export type ReplyScope = z.infer<typeof ReplyScope>;

/** A reply to an invitation while it is written; empty for what isn't given. */
export const EventReply = z.object({ state: text, scope: ReplyScope, comment: text, reason: text });
export type EventReply = z.infer<typeof EventReply>;
