import { z } from 'zod';
import { flag, listOf, nullishNumber, nullishText, optionalFlag, text } from '../../server/apiSchemas/schemaParts';
import {
  countSchema,
  failureSchema,
  leftItemsSchema,
  nullishToolId,
  receiptParts,
  toolIdSchema,
} from '../service/receiptParts';

const duplicateFileSchema = z.object({
  id: toolIdSchema,
  name: text,
  parent_id: nullishToolId,
  path: nullishText,
  byte_size: countSchema.nullish(),
  created_at: nullishText,
  updated_at: nullishText,
  /** False for a copy outside the folder that is scanned. */
  in_scope: flag.default(true),
  shared_link_count: countSchema.default(0),
  share_count: countSchema.default(0),
  /**
   * True when the server stores the bytes of several copies only once. The bytes are only freed when all these copies
   * are deleted.
   */
  stored_bytes_shared: flag.default(false),
  /** The server's suggestion: "keep" or "trash". */
  suggested: nullishText,
});
export type DuplicateFile = z.infer<typeof duplicateFileSchema>;

const duplicateGroupSchema = z.object({
  key: text.min(1),
  /** "identical", "same_text" or "similar"; any other counts as "similar". */
  kind: text,
  byte_size: countSchema.nullish(),
  similarity: nullishNumber,
  /** If one file is invalid, the whole group is left out. The invalid file might be the one to keep. */
  files: z.array(duplicateFileSchema),
});
export type DuplicateGroup = z.infer<typeof duplicateGroupSchema>;

export const duplicateScanSchema = z.object({
  id: toolIdSchema,
  /** "preparing", "ready", "failed" or "expired". */
  status: text,
  drive_id: toolIdSchema,
  parent_id: nullishToolId,
  /** If this field is missing, the drive's setting `duplicates_uses_contents` applies. */
  uses_contents: optionalFlag,
  files_total: countSchema.default(0),
  files_checked: countSchema.default(0),
  capped: flag.default(false),
  expires_at: nullishText,
  summary: z
    .object({
      groups: countSchema.default(0),
      extra_files: countSchema.default(0),
      reclaimable_bytes: countSchema.default(0),
    })
    .nullish(),
  groups: listOf(duplicateGroupSchema).default([]),
  failure: failureSchema,
});
export type DuplicateScan = z.infer<typeof duplicateScanSchema>;

export const duplicateLookupSchema = z.object({
  /** "pending" while the server is still reading the uploaded file. */
  status: text,
  /** Files with the same contents as the uploaded file. The user only sees the first one. */
  matches: listOf(z.object({ id: toolIdSchema, name: text, parent_id: nullishToolId, path: nullishText })).default([]),
});
export type DuplicateLookup = z.infer<typeof duplicateLookupSchema>;

/** The result of moving copies to the trash. */
export const duplicateReceiptSchema = z.object({
  ...receiptParts,
  scan_id: nullishToolId,
  trashed: listOf(z.object({ id: toolIdSchema, parent_id: nullishToolId, restorable_until: nullishText })).default([]),
  undo: z
    .object({
      restored: countSchema,
      renamed: listOf(z.object({ id: toolIdSchema, name: text })).default([]),
      left: leftItemsSchema,
    })
    .nullish(),
});
export type DuplicateReceipt = z.infer<typeof duplicateReceiptSchema>;

/** A copy that the user wants to move to the trash. For a shared copy, `confirm_shared` must be true. */
export interface DuplicateTrashItem {
  id: string;
  group_key: string;
  confirm_shared?: true;
}
