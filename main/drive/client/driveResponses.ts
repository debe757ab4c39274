import { z } from 'zod';
import { isAllowedDriveUrl } from '../../../common/isAllowedDriveUrl';
import { hostTranslator } from '../../hostTranslator';
import { NativeDriveError } from './NativeDriveError';

const identifier = z.union([z.string().min(1).max(255), z.int().positive()]).transform(String);

/** The fields of the server's response that the host needs to open a drive file on this computer. */
export const itemResponseSchema = z.object({
  item: z.object({
    name: z.string(),
    kind: z.enum(['file', 'folder']),
    role: z.string().nullish(),
    current_version_id: identifier.nullish(),
    url: z.string().refine(isAllowedDriveUrl).optional(),
  }),
});

export const downloadResponseSchema = z.object({
  url: z.string(),
  version_id: identifier,
  byte_size: z.int().nonnegative(),
});

/** Bytes. After an interruption, a part is sent again from its start, so larger parts would take too long. */
const LARGEST_PART = 64 * 1024 ** 2;

export const uploadSessionSchema = z.object({
  upload_session: z.object({
    token: z
      .string()
      .max(255)
      .regex(/^[\w-]+$/),
    status: z.enum(['open', 'composing', 'completed', 'failed', 'expired']),
    part_size: z.int().positive().max(LARGEST_PART),
    parts_count: z.int().positive(),
    uploaded_parts: z.array(z.int().positive()).optional(),
    result: z.record(z.string(), z.unknown()).nullish(),
    error: z.string().nullish(),
    error_code: z.string().nullish(),
  }),
});
export type UploadSession = z.output<typeof uploadSessionSchema>['upload_session'];

export function parseDriveAnswer<Schema extends z.ZodType>(schema: Schema, answer: unknown): z.output<Schema> {
  const checked = schema.safeParse(answer);
  if (checked.success) return checked.data;
  const message = hostTranslator.__('drive_unexpected_response');
  throw new NativeDriveError(message, { status: 502, code: 'invalid_response' });
}
