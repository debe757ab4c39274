import { z } from 'zod';
import { listOf, nullishText, text } from '../../server/apiSchemas/schemaParts';

/* Fields that tidy up and duplicates have in common. */

export const toolIdSchema = z.union([text.min(1), z.int()]).transform(String);
export const nullishToolId = toolIdSchema.nullish();
export const countSchema = z.int().nonnegative();

export const failureSchema = z.object({ code: nullishText, message: nullishText }).nullish();
export const leftItemsSchema = listOf(z.object({ id: toolIdSchema, reason: text })).default([]);

/** Fields that every receipt has. */
export const receiptParts = {
  id: toolIdSchema,
  /** "applying", "done", "failed" (stopped part-way), "undoing" or "undone". */
  status: text,
  created_at: nullishText,
  undo_until: nullishText,
  progress: z.object({ done: countSchema, total: countSchema }).nullish(),
  /** The items that were not changed, and why. */
  skipped: listOf(z.object({ id: toolIdSchema, reason: text, message: nullishText })).default([]),
};
