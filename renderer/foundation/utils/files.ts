/*
 * Helps with attachments from the moment they are chosen until they are displayed. Count, name and
 * size are checked first, and a failed check tells the user why and returns false, so callers only
 * have to stop. Other functions turn images and blobs into data URLs, recognise videos and stock
 * photos, and choose tile sizes. Apart from constants, the module keeps no state, so the functions
 * can be called in any order.
 */
import { maxUploadBytes } from '../identity/uploadLimits';
import { log } from '../log/log';
import { platform } from '../platform/platform';
import { translator } from '../text/translator';
import { showToast } from './showToast';

export interface Notice {
  title: string;
  message: string;
  /** The message holds markup. */
  html?: boolean;
}

type ShowNotice = (notice: Notice) => void;

export function getFileExtension(name: string): string {
  return name.includes('.') ? name.slice(name.lastIndexOf('.') + 1) : 'file';
}

const units = ['Bytes', 'KB', 'MB', 'GB', 'TB', 'PB', 'EB', 'ZB', 'YB'];

export function formatFileSize(bytes: number, decimals = 2): string {
  // Zero has to leave here, because its logarithm is -Infinity and would give no usable unit.
  if (!bytes) return '0 Bytes';
  const power = Math.floor(Math.log(bytes) / Math.log(1024));
  // For 1536 bytes, the power is 1 and the amount 1536 / 1024, so the result is "1.5 KB". Number()
  // removes the trailing zero of "1.50".
  const amount = Number((bytes / 1024 ** power).toFixed(Math.max(decimals, 0)));
  return `${amount} ${units[power] ?? 'Bytes'}`;
}

export function checkAttachmentCount(
  current: number,
  added: number,
  limit: number,
  dialogue: ShowNotice,
  texts: { __(key: string): string } = translator,
): boolean {
  // The limit itself is allowed: with a limit of 10, 7 + 3 passes, whereas 8 + 3 opens the
  // dialogue.
  if (current + added <= limit) return true;
  const message = texts.__('upload_max_file_error').replace('$number', String(limit));
  dialogue({ title: texts.__('error_word'), message });
  return false;
}

/** What file managers and synchronisers leave lying about; nobody means to send it. */
const leftovers = new Set([
  'desktop.ini',
  'thumbs.db',
  '.ds_store',
  'icon\r',
  '.filepart',
  '.part',
  '.unison',
  'csync_timedif.ctmp',
  '.csync_journal.db',
  '.csync_journal.db.ctmp',
  '.owncloudsync.log',
  '.sw',
  '.csync-progressdatabase',
  '.DS_Store',
  '._',
  '.kate-swp',
  '_conflict-',
  '.~',
  '.TemporaryItems',
  '.Trashes',
  '.DocumentRevisions-V100',
  '.fseventd',
  '.apdisk',
  '.htaccess',
  '.~lock.',
  '.tmp',
  '.gnucash.tmp-',
]);

const HELP_ARTICLE: string = import.meta.env.VITE_FILE_TYPES_HELP || 'https://help.product.example/files';

/**
 * The set matches whole names and respects case. The pattern refuses a name that starts with a
 * dot, tilde or bar, and one that has a reserved character anywhere, such as "plan#2.pdf".
 */
const isRefusedName = (name: string) => leftovers.has(name) || /^[.~|]|[\\\r#%^*{}:"|<>/?]/.test(name);

/** Stops at the first file that can't be uploaded and says why. */
export function validateDroppedFiles(files: Iterable<File>, dialogue?: ShowNotice): boolean {
  // One refused file fails the whole batch, and an empty batch passes. In each file the name is
  // checked before the size, so a file that fails both is reported for its name.
  for (const file of files) {
    if (isRefusedName(file.name)) {
      const reason = translator.__('unsupported_file_types_please_refer_to_this_for_further_info');
      const link = `<a href="${HELP_ARTICLE}" target="_blank" rel="noreferrer">${HELP_ARTICLE}</a>`;
      dialogue?.({ title: 'Error', message: `${reason}\n      ${link}`, html: true });
      return false;
    }
    // A file of exactly maxUploadBytes is accepted.
    if (file.size > maxUploadBytes) {
      showToast('you_can_upload_file_upto_2gb_please_try_with_the_smaller_file_in_size', 'error', {
        className: 'kv-toaster file-upload-toaster',
      });
      return false;
    }
  }
  return true;
}

const AVATAR_SERVICE: string = import.meta.env.VITE_AVATAR_SERVICE_HOST || 'avatars.example';

/** A stock picture says less than the person's initials. */
export function isDefaultPhoto(address: unknown = ''): boolean {
  if (typeof address !== 'string' || !address.startsWith('https://')) return true;
  // The marks may occur anywhere in the address, not only in its host.
  return ['ce/vurle/images', '/default/', AVATAR_SERVICE].some((mark) => address.includes(mark));
}

export async function makeThumbnail(path: string): Promise<string> {
  const image = platform.nativeImage.createFromPath(path);
  // The function is async, so callers receive this error as a rejected promise.
  if (!image) throw new Error(`No image can be read at the path of the thumbnail.`);
  return image.resize({ width: 80, height: 70, quality: 'good' }).toDataURL();
}

export function readFileAsDataURL(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    // Both handlers are set before reading starts, so that neither outcome can be missed.
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}

export async function toDataURLUsingFetch(address: string): Promise<string | null> {
  try {
    // The await before the call matters: without it, a failed read would reject outside this try,
    // and callers would get an exception instead of null.
    return await readFileAsDataURL(await (await fetch(address)).blob());
  } catch (error) {
    log.error(`[utils toDataURLUsingFetch] ${address}`, error);
    return null;
  }
}

const videoExtensions = ['mp4', 'mov', 'm4v', 'webm', 'ogv', 'mkv', 'avi'];

export function videoSourceUrl(
  type: string | null | undefined,
  name: string | null | undefined,
  address?: string | null,
  second?: string | null,
): string {
  // The extension decides when the type is missing or too general. A missing name becomes "file",
  // which is no video extension.
  const isVideo = type?.includes('video') || videoExtensions.includes(getFileExtension(name ?? '').toLowerCase());
  // With ||, an empty first address also falls back to the second.
  return isVideo ? address || second || '' : '';
}

export function uniqueTexts(...values: unknown[]): string[] {
  // A Set keeps the order of first appearance: "b", "a", "b" gives "b", "a".
  return [...new Set(values.filter((value): value is string => typeof value === 'string' && value !== ''))];
}

export type TileSize = readonly [
  kind: 'I' | 'A' | 'V' | 'T',
  width: number,
  height: number,
  wide: number,
  high: number,
];

/** The kind of an attachment's tile and its two sizes in pixels. */
export function attachmentTileSize(
  type: string | null | undefined,
  _preview: string | null | undefined,
  isSmall: boolean,
  isInChat: boolean,
): TileSize {
  // Small tiles ignore the type, so this check must come before the others. Being in a chat
  // changes only the heights, 48 instead of 66, here and in the last line.
  if (isSmall) return ['I', 346, isInChat ? 48 : 66, 260, isInChat ? 48 : 66];
  if (type?.includes('audio')) return ['A', 550, 125, 560, 100];
  if (type?.includes('video')) return ['V', 550, 300, 560, 358];
  if (type?.includes('image')) return ['T', 550, 300, 560, 357];
  return isInChat ? ['I', 550, 48, 560, 48] : ['I', 550, 66, 560, 66];
}

/** Images that get a preview before they are uploaded. */
export const imageExtensions = ['.jpg', '.jpeg', '.png', '.gif', '.svg', '.jfif'];
