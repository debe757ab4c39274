import { platform } from '../../foundation/platform/platform';
import { isPayload } from '../../server/chatAdapters/valueRules';

export interface CaptureDescription {
  id: string;
  /** Time in the ISO 8601 format. */
  savedAt: string;
  sizeBytes: number;
  /** Null or missing when the recorder doesn't accept this type of file. */
  contentType: string | null;
  /** MD5, in Base64. */
  checksum: string;
  /** The recording to which the capture or an earlier version of it was uploaded. */
  cloud?: { recordingId: number; uploadedAt: string; marksAt?: string };
}

/** Returns the host's description of a capture file. Null when the file can't be read. */
export async function describeCapture(savedPath: string): Promise<CaptureDescription | null> {
  const response = await platform.recorderBridge.describeCapture(savedPath);
  return isPayload(response) && typeof response.id === 'string' ? (response as unknown as CaptureDescription) : null;
}
