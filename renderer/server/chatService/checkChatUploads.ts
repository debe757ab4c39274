import { fileExtensionOf, refusalForFile } from '../chatAdapters/attachmentRules';
import type { AttachmentRules } from '../chatAdapters/records';

/** Files of one message. */
export const MAX_UPLOAD_FILES = 10;
export const DEFAULT_MAX_VIDEO_MB = 500;
export const DEFAULT_MAX_FILE_MB = 25;

/** For tenants that send no rules of their own. */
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
  /** The files that the reason is about. */
  blocked: Upload[];
  /** The tenant's own words for "refused_extension". */
  message?: string;
}

interface UploadLimits {
  /** Files that the message already has. */
  existingCount?: number;
  /** 0 stands for no limit. */
  maxVideoMb?: number;
  maxFileMb?: number;
  rules?: AttachmentRules | null;
}

const isVideo = ({ type = '' }: UploadFile): boolean => type.startsWith('video/');

/** Whether files may be added to a message; the first rule that refuses tells why. */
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
