import { platform } from '../../foundation/platform/platform';
import { localPathOf } from '../attachments/makeAttachmentPreview';

/**
 * Returns the file as it is on the disk now. If the user has corrected and saved a file after attaching it, Chromium
 * refuses to read it.
 */
export async function reloadIfChanged(file: File): Promise<File> {
  try {
    await file.slice(0, 1).arrayBuffer();
    return file;
  } catch {
    // Despite its name, `readVideoFile` reads files of any type.
    const content = await platform.screencapture.readVideoFile({ path: localPathOf(file) }).catch(() => null);
    return content ? new File([new Uint8Array(content)], file.name, { type: file.type }) : file;
  }
}
