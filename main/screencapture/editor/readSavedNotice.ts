/*
 * Turns the untyped message that an editor sends after a save into a `SavedNotice`. Only
 * `savedPath` and `kind` can make the whole notice fail.
 */
import { z } from 'zod';
import type { CaptureKind, SendTarget } from '../../../common/captureRecords';
import { isValidSendTarget } from '../../../common/captureValues';

export interface SavedNotice {
  savedPath: string;
  kind: CaptureKind;
  uploadToRecorder: boolean;
  sendToChat: boolean;
  sendTo?: SendTarget;
  durationMs?: number;
  replaceRecordingId?: number;
}

/**
 * A missing flag becomes false, and so do values such as 1 or 'true'.
 */
const isTrue = z
  .unknown()
  .optional()
  .transform((value) => value === true);
/**
 * For example, a `durationMs` of 1234.6 becomes 1235, while -5 becomes undefined and the rest of
 * the notice survives.
 */
const schema = z.object({
  savedPath: z.string(),
  kind: z.enum(['image', 'video']),
  uploadToRecorder: isTrue,
  sendToChat: isTrue,
  sendTo: z.custom<SendTarget>(isValidSendTarget).optional().catch(undefined),
  durationMs: z.number().positive().transform(Math.round).optional().catch(undefined),
  replaceRecordingId: z.int().positive().optional().catch(undefined),
});

/**
 * Parses an editor's message about a save. Null when it contains no saved file. Invalid optional fields are dropped.
 */
export function readSavedNotice(value: unknown): SavedNotice | null {
  return schema.safeParse(value).data ?? null;
}
