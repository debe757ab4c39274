import { z } from 'zod';
import { listOf, nullishText, text } from '../../server/apiSchemas/schemaParts';

export const toolIdSchema = z.union([text.min(1), z.int()]).transform(String);
export const nullishToolId = toolIdSchema.nullish();
export const countSchema = z.int().nonnegative();

export const failureSchema = z.object({ code: nullishText, message: nullishText }).nullish();
export const leftItemsSchema = listOf(z.object({ id: toolIdSchema, reason: text })).default([]);

/**
 * Fields of the receipts of both the tidy-up and the duplicates tool. A receipt is the server's record of the files
 * that a tool has moved.
 */
export const receiptParts = {
  id: toolIdSchema,
  /**
   * "applying", "done", "undoing" or "undone". "failed" means that the work was not finished, but some files may have
   * been moved.
   */
  status: text,
  created_at: nullishText,
  undo_until: nullishText,
  progress: z.object({ done: countSchema, total: countSchema }).nullish(),
  /** The items that were not changed, and why. */
  skipped: listOf(z.object({ id: toolIdSchema, reason: text, message: nullishText })).default([]),
};
