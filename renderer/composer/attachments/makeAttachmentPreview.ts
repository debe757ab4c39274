import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import { platform } from '../../foundation/platform/platform';
import { MEGABYTE } from '../../foundation/utils/fileSizes';
import { uniqueId } from '../../foundation/utils/timing';
import type { AttachmentItem } from '../../server/chatAdapters/records';

/** Images with these extensions get a thumbnail. */
const imageExtensions = ['.jpg', '.jpeg', '.png', '.gif', '.svg', '.jfif'];
/** Larger images get no thumbnail. */
const maxPreviewMegabytes = 10.1;

const paths = new WeakMap<File, string>();

/**
 * Returns the path of a file on this computer. Empty when the file isn't on the disk, for example a copied image. The
 * path is remembered, because each lookup blocks the page until the host responds.
 */
export function localPathOf(file: File): string {
  const path = paths.get(file) ?? (isDesktopBuild ? platform.webUtils.getPathForFile(file) : '');
  paths.set(file, path);
  return path;
}

/** For example .jpg, always in lower case. */
function extensionOf({ name }: File): string {
  const dot = name.lastIndexOf('.');
  return dot > 0 ? name.slice(dot).toLowerCase() : '';
}

/**
 * Converts a picked file into an attachment of the draft. The thumbnail is drawn later, so that sending never has to
 * wait for it.
 */
export function makeAttachmentPreview(file: File): AttachmentItem {
  const path = localPathOf(file);
  const isDrawn = imageExtensions.includes(extensionOf(file)) && file.size / MEGABYTE < maxPreviewMegabytes;
  const item = { id: uniqueId(), fileObj: file };
  return isDrawn ? { ...item, type: 'filePathImage', ...(path && { path }) } : { ...item, type: 'filePathOther', path };
}
