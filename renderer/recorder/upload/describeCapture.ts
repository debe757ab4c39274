import { platform } from '../../foundation/platform/platform';
import { isPayload } from '../../server/chatAdapters/valueRules';

export interface CaptureDescription {
  id: string;
  /** ISO 8601. */
  savedAt: string;
  sizeBytes: number;
  /** Null for a file that the recorder doesn't take. */
  contentType: string | null;
  /** MD5, in Base64. */
  checksum: string;
  /** The recording that an earlier state of it is in the library. */
  cloud?: { recordingId: number; uploadedAt: string; marksAt?: string };
}

/** What the host says of a capture's file; null when it can't be read. */
export async function describeCapture(savedPath: string): Promise<CaptureDescription | null> {
  const answer = await platform.recorderBridge.describeCapture(savedPath);
  return isPayload(answer) && typeof answer.id === 'string' ? (answer as unknown as CaptureDescription) : null;
}
