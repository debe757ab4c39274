/*
 * Offers the shared capture file types under the recorder's own names, with helpers for extensions
 * and file names.
 */
import { captureFileKindOf, captureFileKinds } from '../../common/captureFiles';

export { captureFileKindOf as captureFileTypeOf, captureFileKinds as captureFileTypes };

export const captureExtensionByContentType: Readonly<Record<string, string>> = {
  'video/webm': 'webm',
  'video/mp4': 'mp4',
  'video/quicktime': 'mov',
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
  'image/gif': 'gif',
};

/** Accepted file types, for messages to the user: "WEBM, MP4, …". */
export const captureFileTypeList = Object.keys(captureFileKinds)
  .map((extension) => extension.slice(1).toUpperCase())
  .join(', ');

/**
 * Splits at both kinds of slash. A path that ends with a slash has an empty last part, so the
 * whole path is returned.
 */
export const fileNameOf = (path: string): string => path.split(/[/\\]/).at(-1) || path;
