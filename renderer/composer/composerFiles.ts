/*
 * Builds the attachment callbacks of a composer from its send bar props, so that the code handling
 * files needs to know neither the chat nor the upload limit.
 */
import { showToast } from '../foundation/utils/showToast';
import { MAX_UPLOAD_FILES } from '../server/chatService/checkChatUploads';
import type { AttachmentOptions } from './attachments/handleComposerPaste';
import type { SendBarProps } from './mapSendBarState';
import { validateAttachmentFiles } from './uploads/validateAttachmentFiles';
import { checkAttachmentCount } from './uploads/validateDroppedFiles';

const REFUSAL_TOAST_MS = 5000;

/** The server's limit of files for one message. */
const maxNoOfAttachments = MAX_UPLOAD_FILES;

/**
 * Only an explicit `false` forbids uploads. A missing setting or a missing chat allows them.
 */
export const uploadsAllowed = ({ allowFileUploads, chat }: SendBarProps): boolean =>
  allowFileUploads !== false && chat?.canUploadFile !== false;

export function composerFiles(props: SendBarProps): AttachmentOptions {
  const { chat, dialogue, addMultimediaMsg } = props;
  // Counted once per call, so the callbacks below keep using this number until `composerFiles` is
  // called again.
  const existingCount = chat?.multimediaMessageBody.length ?? 0;
  return {
    filesAllowed: uploadsAllowed(props),
    onFilesRefused: () =>
      showToast('upload_file_attachment_disabled_for_this_conversation', 'info', { autoClose: REFUSAL_TOAST_MS }),
    addMultimediaMsg: (item) => addMultimediaMsg(item, chat?.id),
    checkAttachmentLimit: (count) => checkAttachmentCount(existingCount, count, maxNoOfAttachments, dialogue),
    // `existingCount` and `maxCount` come after the spread so that they win over props of the same
    // name.
    validateTarnisFiles: (files) =>
      validateAttachmentFiles(files, { ...props, existingCount, maxCount: maxNoOfAttachments }),
    dialogue,
  };
}
