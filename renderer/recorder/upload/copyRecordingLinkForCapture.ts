import type { CaptureKind, ShareScope } from '../../../common/captureRecords';
import { platform } from '../../foundation/platform/platform';
import { copyToClipboard } from '../../foundation/utils/copyToClipboard';
import { copyCaptureToClipboardEnabled } from '../../screencapture/capturePreferences';
import type { RecordingLink } from './uploadJob';

/** Puts the address of an uploaded capture on the clipboard. Answers whom the copied address lets in. */
export async function copyRecordingLinkForCapture(
  savedPath: string,
  kind: CaptureKind,
  { url, visibility, publicUrl }: RecordingLink,
  isReplacing: boolean,
): Promise<ShareScope> {
  const openAddress = visibility === 'anyone' ? publicUrl : undefined;
  const link = openAddress ?? url;
  if (isReplacing && kind === 'image' && copyCaptureToClipboardEnabled()) {
    // The edited picture stays on the clipboard, where its capture had put the old one.
    if (await platform.recorderBridge.copyCaptureWithLink({ savedPath, link })) return 'with-image';
  }
  await copyToClipboard(link);
  if (openAddress) return 'public';
  return visibility === 'company' ? 'company' : 'private';
}
