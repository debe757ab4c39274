import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { MEGABYTE } from '../../foundation/utils/fileSizes';
import { uniqueId } from '../../foundation/utils/timing';
import type { AttachmentItem } from '../../server/chatAdapters/records';
import { drawThumbnail } from './drawThumbnail';

/** Images that get a preview before they are uploaded. */
export const imageExtensions = ['.jpg', '.jpeg', '.png', '.gif', '.svg', '.jfif'];
/** Smaller ones of them. */
export const maxPreviewMegabytes = 10.1;

/** Where a file lies on the person's machine; empty when it is no file from there. */
export const localPathOf = (file: File): string => (isDesktopBuild ? platform.webUtils.getPathForFile(file) : '');

/** The name's ending with its dot, in lower case. */
function extensionOf({ name }: File): string {
  const dot = name.lastIndexOf('.');
  return dot > 0 ? name.slice(dot).toLowerCase() : '';
}

/** Empty for a picture that can't be drawn: it is sent all the same. */
export const thumbnailOf = (file: File): Promise<string> =>
  drawThumbnail(file).catch((failure) => {
    log.error('[composerAttachments/thumbnail]', failure);
    return '';
  });

/** What a picked file shows until it is sent. */
export async function makeAttachmentPreview(file: File): Promise<AttachmentItem> {
  const path = localPathOf(file);
  const isDrawn = imageExtensions.includes(extensionOf(file)) && file.size / MEGABYTE < maxPreviewMegabytes;
  const thumbURL = isDrawn ? await thumbnailOf(file) : '';
  const item = { id: uniqueId(), fileObj: file };
  if (!thumbURL) return { ...item, type: 'filePathOther', path };
  return { ...item, type: 'filePathImage', thumbURL, ...(path && { path }) };
}
