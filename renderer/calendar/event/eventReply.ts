import { z } from 'zod';
import { text } from '../../server/apiSchemas/schemaParts';

/** Tells whether a reply applies to one event of a series, or to all of them. */
const ReplyScope = z.enum(['occurrence', 'series']);
export type ReplyScope = z.infer<typeof ReplyScope>;

/** The user's unsent reply to an invitation. Missing values are empty strings. */
export const EventReply = z.object({ state: text, scope: ReplyScope, comment: text, reason: text });
export type EventReply = z.infer<typeof EventReply>;
