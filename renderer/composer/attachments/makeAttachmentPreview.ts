import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import { platform } from '../../foundation/platform/platform';
import { MEGABYTE } from '../../foundation/utils/fileSizes';
import { uniqueId } from '../../foundation/utils/timing';
import type { AttachmentItem } from '../../server/chatAdapters/records';

/** Images that get a preview before they are uploaded. */
const imageExtensions = ['.jpg', '.jpeg', '.png', '.gif', '.svg', '.jfif'];
/** Larger images get no preview. */
const maxPreviewMegabytes = 10.1;

const paths = new WeakMap<File, string>();

/**
 * Where a file lies on the person's machine; empty when it is no file from there. The page stands still while the host is
 * asked, and a letter that is typed then is lost: once is enough.
 */
export function localPathOf(file: File): string {
  const path = paths.get(file) ?? (isDesktopBuild ? platform.webUtils.getPathForFile(file) : '');
  paths.set(file, path);
  return path;
}

/** The name's ending with its dot, in lower case. */
function extensionOf({ name }: File): string {
  const dot = name.lastIndexOf('.');
  return dot > 0 ? name.slice(dot).toLowerCase() : '';
}

/** A picked file as drafts hold it. Its tile draws the picture, so that a message never waits for that. */
export function makeAttachmentPreview(file: File): AttachmentItem {
  const path = localPathOf(file);
  const isDrawn = imageExtensions.includes(extensionOf(file)) && file.size / MEGABYTE < maxPreviewMegabytes;
  const item = { id: uniqueId(), fileObj: file };
  return isDrawn ? { ...item, type: 'filePathImage', ...(path && { path }) } : { ...item, type: 'filePathOther', path };
}
