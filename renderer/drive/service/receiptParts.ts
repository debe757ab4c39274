import { z } from 'zod';
import { listOf, nullishText, text } from '../../server/apiSchemas/schemaParts';

/* Members that the answers of both tools have in common. */

export const toolIdSchema = z.union([text.min(1), z.int()]).transform(String);
export const nullishToolId = toolIdSchema.nullish();
export const countSchema = z.int().nonnegative();

export const failureSchema = z.object({ code: nullishText, message: nullishText }).nullish();
export const leftItemsSchema = listOf(z.object({ id: toolIdSchema, reason: text })).default([]);

/** What every receipt says of its job. */
export const receiptParts = {
  id: toolIdSchema,
  /** "applying", "done", "failed" (stopped part-way), "undoing" or "undone". */
  status: text,
  created_at: nullishText,
  undo_until: nullishText,
  progress: z.object({ done: countSchema, total: countSchema }).nullish(),
  /** What was left as it is, and why. */
  skipped: listOf(z.object({ id: toolIdSchema, reason: text, message: nullishText })).default([]),
};
