import type { noticeActions } from '../../foundation/dialogs/noticeActions';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { dismissToasts, showToast, TOAST_MS } from '../../foundation/utils/showToast';
import type { AttachmentRules } from '../../server/chatAdapters/records';
import { BLOCKED_UPLOAD_EXTENSIONS, checkChatUploads } from '../../server/chatService/checkChatUploads';
import { tooLargeText, tooManyFilesText, toUploadLimits } from './uploadLimitTexts';

export interface AttachmentCheck {
  /** Number of files that the draft already has. */
  existingCount: number;
  /** Only used in the error message. The check itself always allows `MAX_UPLOAD_FILES`. */
  maxCount?: number;
  maxAttachmentSizeMb?: unknown;
  maxVideoAttachmentSizeMb?: unknown;
  attachmentRules?: AttachmentRules | null;
  dialogue: (notice: Parameters<typeof noticeActions.dialogue>[0]) => unknown;
}

/** Shows why files are refused, and closes all other toasts. */
function showRefusal(text: string): void {
  dismissToasts();
  showToast(text, 'error', { autoClose: TOAST_MS });
}

function blockedText(blocked: readonly { name?: string }[]): string {
  const names = blocked.map(({ name }) => name).join(', ');
  const extensions = BLOCKED_UPLOAD_EXTENSIONS.join(' ');
  return translateFormat(blocked.length > 1 ? 'upload_blocked_files' : 'upload_blocked_file', { names, extensions });
}

/** True when the files can be added to a draft. Otherwise, the user is told why not. */
export function validateAttachmentFiles(
  files: readonly Partial<Pick<File, 'name' | 'type' | 'size'>>[],
  { existingCount, maxCount, attachmentRules = null, dialogue, ...given }: AttachmentCheck,
): boolean {
  const limits = toUploadLimits(given.maxAttachmentSizeMb, given.maxVideoAttachmentSizeMb);
  const verdict = checkChatUploads(files, { existingCount, ...limits, rules: attachmentRules });
  const { ok, reason, message, blocked } = verdict;
  if (ok) return true;
  if (reason === 'refused_extension' && message) showRefusal(message);
  else if (reason === 'blocked_extension') showRefusal(blockedText(blocked));
  else if (reason === 'too_many') showRefusal(tooManyFilesText(maxCount));
  else if (reason === 'video_too_large' || reason === 'file_too_large') {
    dialogue({ title: translator.__('error_word'), message: tooLargeText(reason, limits) });
  }
  return false;
}
