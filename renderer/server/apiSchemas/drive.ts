import { z } from 'zod';
import { isAllowedDriveUrl } from '../../../common/isAllowedDriveUrl';
import {
  flag,
  listOf,
  mainListOf,
  nullishNumber,
  nullishText,
  number,
  optionalFlag,
  optionalNumber,
  optionalText,
  text,
} from './schemaParts';

/*
 * Drive responses decide which files are opened and downloaded. These schemas therefore drop undeclared keys and check
 * every URL.
 */

const positiveWholeNumber = z.int().positive();
const wholeCount = z.int().nonnegative();

export const driveIdSchema = z.union([text.min(1), positiveWholeNumber]).transform(String);
const nullishDriveId = driveIdSchema.nullish();

/** The roles that users can assign. The server may send other roles, which count as read-only here. */
export const driveRoleSchema = z.enum(['viewer', 'commenter', 'editor', 'manager']);
export type DriveRole = z.infer<typeof driveRoleSchema>;

const urlMessage = 'Invalid Drive URL';
export const driveUrlSchema = z.string(urlMessage).refine(isAllowedDriveUrl, urlMessage);

export const driveSchema = z.object({
  id: driveIdSchema,
  name: text,
  display_name: optionalText,
  kind: text,
  role: nullishText,
  owner_id: nullishDriveId,
});
export type Drive = z.infer<typeof driveSchema>;

export const driveItemSchema = z.object({
  id: driveIdSchema,
  drive_id: driveIdSchema,
  parent_id: nullishDriveId,
  name: text,
  kind: z.enum(['file', 'folder']),
  content_type: nullishText,
  byte_size: z.number().nonnegative().nullish(),
  current_version_id: nullishDriveId,
  version_number: nullishNumber,
  role: nullishText,
  owner_name: nullishText,
  updated_by_name: nullishText,
  updated_at: nullishText,
  created_at: nullishText,
  url: driveUrlSchema.optional(),
  scan_status: nullishText,
  can_download: optionalFlag,
  can_preview: optionalFlag,
  /** True when the item is in the trash and can be restored. */
  restorable: optionalFlag,
  deleted_at: nullishText,
});
export type DriveItem = z.infer<typeof driveItemSchema>;

export const drivePaginationSchema = z.object({
  page: number,
  per_page: optionalNumber,
  total_pages: number,
  total_count: number,
});

export const driveItemPageSchema = z.object({
  items: mainListOf(driveItemSchema),
  pagination: drivePaginationSchema,
  mode: optionalText,
});
export type DriveItemPage = z.infer<typeof driveItemPageSchema>;

export const driveConfigSchema = z.object({
  drive: z.object({
    enabled: flag,
    settings: z.object({
      max_upload_mb: z.number().positive(),
      max_download_mb: z.number().positive().optional(),
      max_download_files: positiveWholeNumber.optional(),
      version_retention_count: positiveWholeNumber,
      trash_retention_days: positiveWholeNumber.optional(),
      external_links_enabled: flag,
      external_link_require_password: flag,
      external_link_max_days: positiveWholeNumber,
      tidy_uses_contents: optionalFlag,
      tidy_daily_limit: wholeCount.optional(),
      duplicates_uses_contents: optionalFlag,
    }),
    capabilities: z.object({
      write: flag,
      destructive: flag,
      chat: flag,
      edit: flag,
      zip_download: optionalFlag,
      tidy_up: optionalFlag,
      find_duplicates: optionalFlag,
    }),
  }),
});
export type DriveConfig = z.infer<typeof driveConfigSchema>['drive'];

export const drivePreviewSchema = z.object({
  preview: z.object({
    kind: z.enum(['image', 'pdf', 'audio', 'video', 'text', 'web']),
    url: driveUrlSchema.optional(),
    text: text.max(262_144).optional(),
    content_type: optionalText,
    truncated: optionalFlag,
  }),
});
export type DrivePreview = z.infer<typeof drivePreviewSchema>['preview'];

/** A user or group with access to an item. `inherited` is true when a folder above the item gives them access. */
export const driveMembershipSchema = z.object({
  id: driveIdSchema,
  principal_id: driveIdSchema,
  principal_type: text,
  role: text,
  name: optionalText,
  principal_name: optionalText,
  inherited: optionalFlag,
  /** Why the member has lost access: they have "left" the company, or their account was "deleted". */
  no_access_reason: nullishText,
});
export type DriveMembership = z.infer<typeof driveMembershipSchema>;

export const driveExternalLinkSchema = z.object({
  id: driveIdSchema,
  public_url: driveUrlSchema,
  password_required: flag,
  expires_at: nullishText,
  download_limit: nullishNumber,
  download_count: optionalNumber,
  state: optionalText,
});
export type DriveExternalLink = z.infer<typeof driveExternalLinkSchema>;

export const driveVersionSchema = z.object({
  id: driveIdSchema,
  version_number: number,
  byte_size: nullishNumber,
  created_at: text,
  created_by_name: optionalText,
  change_summary: nullishText,
  scan_status: nullishText,
  can_restore: optionalFlag,
});
export type DriveVersion = z.infer<typeof driveVersionSchema>;

export const drivePersonSchema = z.object({
  id: driveIdSchema,
  name: text,
  email: nullishText,
});
export type DrivePerson = z.infer<typeof drivePersonSchema>;

/** For each room: how many of its members can't open an item, and who can give them access. */
export const driveRoomAccessSchema = z.object({
  rooms: z.array(
    z.object({
      room_id: driveIdSchema,
      missing_count: wholeCount,
      can_grant: flag,
      manager_name: nullishText,
    }),
  ),
});
export type DriveRoomAccess = z.infer<typeof driveRoomAccessSchema>;

/** A file that is missing in a zip download, and the reason. */
export const driveLeftOutSchema = z.object({
  name: text.nullable(),
  path: text,
  reason: text,
});

export const driveZipDownloadSchema = z.object({
  id: driveIdSchema,
  status: z.enum(['preparing', 'ready', 'failed', 'cancelled', 'expired']),
  progress: z.number().min(0).max(100),
  file_name: text.min(1),
  byte_size: wholeCount,
  file_count: wholeCount,
  left_out: listOf(driveLeftOutSchema)
    .refine((files) => files.length <= 100)
    .default([]),
  left_out_count: wholeCount.default(0),
  error: nullishText,
  created_at: nullishText,
  expires_at: nullishText,
  url: driveUrlSchema.nullish().transform((address) => address ?? undefined),
});
export type DriveZipDownload = z.infer<typeof driveZipDownloadSchema>;

const attachmentId = z.union([text.min(1).max(255), positiveWholeNumber]).transform(String);

export const driveAttachmentSchema = z.object({
  id: attachmentId,
  drive_id: attachmentId,
  name: text.min(1).max(255),
  byte_size: wholeCount,
  content_type: text.max(255).nullable().default(null),
});
export type DriveAttachment = z.infer<typeof driveAttachmentSchema>;
