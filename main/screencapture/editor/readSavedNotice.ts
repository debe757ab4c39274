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

const isTrue = z
  .unknown()
  .optional()
  .transform((value) => value === true);
const schema = z.object({
  savedPath: z.string(),
  kind: z.enum(['image', 'video']),
  uploadToRecorder: isTrue,
  sendToChat: isTrue,
  sendTo: z.custom<SendTarget>(isValidSendTarget).optional().catch(undefined),
  durationMs: z.number().positive().transform(Math.round).optional().catch(undefined),
  replaceRecordingId: z.int().positive().optional().catch(undefined),
});

/** What an editor says of a save; null when the application has nothing to do with the file. What doesn't fit is left out. */
export function readSavedNotice(value: unknown): SavedNotice | null {
  return schema.safeParse(value).data ?? null;
}
