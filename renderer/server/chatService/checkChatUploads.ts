import { fileExtensionOf, refusalForFile } from '../chatAdapters/attachmentRules';
import type { AttachmentRules } from '../chatAdapters/records';

/** Maximum number of files in one message. */
export const MAX_UPLOAD_FILES = 10;
export const DEFAULT_MAX_VIDEO_MB = 500;
export const DEFAULT_MAX_FILE_MB = 25;

/** Extensions that are refused when the tenant has sent no attachment rules. */
export const BLOCKED_UPLOAD_EXTENSIONS: readonly string[] = [
  '.exe',
  '.ps1',
  '.sh',
  '.msi',
  '.js',
  '.app',
  '.dll',
  '.bat',
  '.cmd',
  '.com',
  '.scr',
  '.vbs',
  '.jar',
];

const BYTES_PER_MB = 1024 * 1024;

type UploadFile = Partial<Pick<File, 'name' | 'type' | 'size'>>;

export interface UploadVerdict<Upload extends UploadFile = File> {
  ok: boolean;
  reason: 'too_many' | 'refused_extension' | 'blocked_extension' | 'video_too_large' | 'file_too_large' | null;
  /** The files that `reason` is about: only the first one for "refused_extension", and none for "too_many". */
  blocked: Upload[];
  /**
   * Why the file is refused, in the tenant's own words if it has sent any. Only set when `reason` is
   * "refused_extension".
   */
  message?: string;
}

interface UploadLimits {
  /** Number of files that the message already has. */
  existingCount?: number;
  /** 0 means no limit. */
  maxVideoMb?: number;
  maxFileMb?: number;
  rules?: AttachmentRules | null;
}

const isVideo = ({ type = '' }: UploadFile): boolean => type.startsWith('video/');

/** Checks whether files may be added to a message. Returns the first reason against it. */
export function checkChatUploads<Upload extends UploadFile>(
  files: readonly Upload[],
  {
    existingCount = 0,
    maxVideoMb = DEFAULT_MAX_VIDEO_MB,
    maxFileMb = DEFAULT_MAX_FILE_MB,
    rules = null,
  }: UploadLimits = {},
): UploadVerdict<Upload> {
  const isOver = (limitMb: number, { size = 0 }: Upload) => limitMb > 0 && size > limitMb * BYTES_PER_MB;

  if (existingCount + files.length > MAX_UPLOAD_FILES) return { ok: false, reason: 'too_many', blocked: [] };

  if (rules) {
    for (const file of files) {
      const message = refusalForFile(file.name ?? '', rules);
      if (message) return { ok: false, reason: 'refused_extension', blocked: [file], message };
    }
  } else {
    const blocked = files.filter((file) => BLOCKED_UPLOAD_EXTENSIONS.includes(fileExtensionOf(file.name)));
    if (blocked.length > 0) return { ok: false, reason: 'blocked_extension', blocked };
  }

  const largeVideos = files.filter((file) => isVideo(file) && isOver(maxVideoMb, file));
  if (largeVideos.length > 0) return { ok: false, reason: 'video_too_large', blocked: largeVideos };
  const largeFiles = files.filter((file) => !isVideo(file) && isOver(maxFileMb, file));
  if (largeFiles.length > 0) return { ok: false, reason: 'file_too_large', blocked: largeFiles };
  return { ok: true, reason: null, blocked: [] };
}
