import { z } from 'zod';
import { listOf, nullishText, text } from '../../server/apiSchemas/schemaParts';

/* Fields that the responses of the tidy-up and duplicates tools have in common. */

export const toolIdSchema = z.union([text.min(1), z.int()]).transform(String);
export const nullishToolId = toolIdSchema.nullish();
export const countSchema = z.int().nonnegative();

export const failureSchema = z.object({ code: nullishText, message: nullishText }).nullish();
export const leftItemsSchema = listOf(z.object({ id: toolIdSchema, reason: text })).default([]);

/**
 * Fields that the receipts of the tidy-up and duplicates tools have in common. A receipt is the server's record of
 * files that were moved.
 */
export const receiptParts = {
  id: toolIdSchema,
  /** "applying", "done", "undoing" or "undone". "failed" means that only some of the files were moved. */
  status: text,
  created_at: nullishText,
  undo_until: nullishText,
  progress: z.object({ done: countSchema, total: countSchema }).nullish(),
  /** The items that were not changed, and why. */
  skipped: listOf(z.object({ id: toolIdSchema, reason: text, message: nullishText })).default([]),
};
