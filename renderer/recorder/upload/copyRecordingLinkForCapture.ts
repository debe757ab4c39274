import type { CaptureKind, ShareScope } from '../../../common/captureRecords';
import { platform } from '../../foundation/platform/platform';
import { copyToClipboard } from '../../foundation/utils/copyToClipboard';
import { copyCaptureToClipboardEnabled } from '../../screencapture/capturePreferences';
import type { RecordingLink } from './uploadJob';

/**
 * Copies the link of a capture's recording. Returns who can open the link, or "with-image" if the edited image was
 * copied too.
 */
export async function copyRecordingLinkForCapture(
  savedPath: string,
  kind: CaptureKind,
  { url, visibility, publicUrl }: RecordingLink,
  isReplacing: boolean,
): Promise<ShareScope> {
  const openAddress = visibility === 'anyone' ? publicUrl : undefined;
  const link = openAddress ?? url;
  if (isReplacing && kind === 'image' && copyCaptureToClipboardEnabled()) {
    // The clipboard may still contain the image from before the edit. So the edited image is copied together with the
    // link.
    if (await platform.recorderBridge.copyCaptureWithLink({ savedPath, link })) return 'with-image';
  }
  await copyToClipboard(link);
  if (openAddress) return 'public';
  return visibility === 'company' ? 'company' : 'private';
}
