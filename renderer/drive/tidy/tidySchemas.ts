import { z } from 'zod';
import { flag, listOf, nullishText, text } from '../../server/apiSchemas/schemaParts';
import {
  countSchema,
  failureSchema,
  leftItemsSchema,
  nullishToolId,
  receiptParts,
  toolIdSchema,
} from '../service/receiptParts';

/** Number of people who would gain or lose access to a file if it is moved. */
const accessParts = { gains: countSchema, loses: countSchema, capped: flag.default(false) };
const tidyAccessSchema = z.object(accessParts);
export type TidyAccess = z.infer<typeof tidyAccessSchema>;

export const tidyAccessRowSchema = z.object({ item_id: toolIdSchema, ...accessParts });
export type TidyAccessRow = z.infer<typeof tidyAccessRowSchema>;

const tidyItemSchema = z.object({
  id: toolIdSchema,
  name: text,
  suggested_name: nullishText,
  access: tidyAccessSchema,
});
export type TidyItem = z.infer<typeof tidyItemSchema>;

const tidyDestinationSchema = z.object({
  /** "existing", or "new" for a folder that is created when the files are moved. */
  kind: text,
  id: nullishToolId,
  name: text.default(''),
  parent_id: nullishToolId,
  path: nullishText,
});
export type TidyDestination = z.infer<typeof tidyDestinationSchema>;

const tidyGroupSchema = z.object({
  key: text.min(1),
  destination: tidyDestinationSchema,
  reason: nullishText,
  /** Says whether the files were grouped by their "names" or "contents". */
  basis: nullishText,
  items: z.array(tidyItemSchema),
});
export type TidyGroup = z.infer<typeof tidyGroupSchema>;

const tidyLeftItemSchema = z.object({ id: toolIdSchema, name: text, why: nullishText });
export type TidyLeftItem = z.infer<typeof tidyLeftItemSchema>;

export const tidyProposalSchema = z.object({
  id: toolIdSchema,
  /** "preparing", "ready", "failed" or "expired". */
  status: text,
  drive_id: toolIdSchema,
  parent_id: nullishToolId,
  total: countSchema,
  scanned: countSchema,
  capped: flag.default(false),
  uses_contents: flag.default(false),
  expires_at: nullishText,
  groups: listOf(tidyGroupSchema).default([]),
  left: listOf(tidyLeftItemSchema).default([]),
  failure: failureSchema,
});
export type TidyProposal = z.infer<typeof tidyProposalSchema>;

/** The server's record of a tidy-up, with the files that were moved and skipped. */
export const tidyReceiptSchema = z.object({
  ...receiptParts,
  proposal_id: nullishToolId,
  folders_created: listOf(z.object({ id: toolIdSchema, name: text, parent_id: nullishToolId })).default([]),
  moved: listOf(z.object({ id: toolIdSchema, from_parent_id: nullishToolId, to_parent_id: nullishToolId })).default([]),
  undo: z
    .object({
      restored: countSchema,
      left: leftItemsSchema,
      folders_removed: z.array(z.unknown()).default([]),
      folders_kept: z.array(z.unknown()).default([]),
    })
    .nullish(),
});
export type TidyReceipt = z.infer<typeof tidyReceiptSchema>;

/** Files that will be moved to the same folder, in the format of the request. */
export interface TidyApplyGroup {
  destination: { kind: 'new'; name: string; parent_id: string | null } | { kind: 'existing'; id: string };
  /** `confirm_access` is required when the move changes who can open the file. */
  items: Array<{ id: string; confirm_access?: true }>;
}
