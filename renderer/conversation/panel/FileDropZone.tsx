import { type DragEvent, type ReactNode, useState } from 'react';
import { makeAttachmentPreview } from '../../composer/attachments/makeAttachmentPreview';
import { type AttachmentCheck, validateAttachmentFiles } from '../../composer/uploads/validateAttachmentFiles';
import { checkAttachmentCount, refuseFolders, validateDroppedFiles } from '../../composer/uploads/validateDroppedFiles';
import { carriesFiles } from '../../foundation/utils/carriesFiles';
import { showToast } from '../../foundation/utils/showToast';
import type { AttachmentItem } from '../../server/chatAdapters/records';
import { MAX_UPLOAD_FILES } from '../../server/chatService/checkChatUploads';
import styles from './ChatPanel.module.css';

interface FileDropZoneProps extends Omit<AttachmentCheck, 'existingCount'> {
  children: ReactNode;
  /** True when the user may write in the chat. */
  canPost: boolean;
  isUploading: boolean;
  /** True when both the chat and the company allow files. */
  allowFileUploads: boolean;
  multimediaMessageBody: readonly AttachmentItem[];
  addMultimediaMsg: (item: AttachmentItem) => void;
}

/** When the user drops files on a conversation, attaches them to the next message. */
export function FileDropZone(props: FileDropZoneProps) {
  const { children, canPost, isUploading, allowFileUploads, multimediaMessageBody, addMultimediaMsg, ...check } = props;
  const [isOver, setOver] = useState(false);

  const take = (files: File[], zone: HTMLElement) => {
    if (!canPost) showToast('chat_drop_cant_post', 'info', { autoClose: 5000 });
    else if (isUploading) showToast('please_wait_until_upload_completes', 'info', { autoClose: 3000 });
    else if (!allowFileUploads) {
      showToast('upload_file_attachment_disabled_for_this_conversation', 'info', { autoClose: 5000 });
    } else {
      const existingCount = multimediaMessageBody.length;
      const isTaken =
        files.length > 0 &&
        validateDroppedFiles(files, check.dialogue) &&
        checkAttachmentCount(existingCount, files.length, MAX_UPLOAD_FILES, check.dialogue) &&
        validateAttachmentFiles(files, { ...check, existingCount });
      if (!isTaken) return;
      for (const file of files) addMultimediaMsg(makeAttachmentPreview(file));
      // The user types the text for the files next. The cursor may still be in another panel, for example a thread.
      const panel = zone.closest<HTMLElement>('[data-composer]');
      document.getElementById(panel?.dataset.composer ?? '')?.focus();
    }
  };

  // Ignores dragged text, which only the composer accepts. If text were dropped here, it would disappear from the place
  // where it came from.
  const accept = (event: DragEvent) => {
    if (!carriesFiles(event)) return;
    event.stopPropagation();
    event.preventDefault();
    setOver(canPost);
  };
  // `dragleave` also occurs when the pointer moves to another element inside the conversation. The files can still be
  // dropped there, so the conversation stays highlighted.
  const leave = ({ currentTarget, relatedTarget }: DragEvent) => {
    if (!currentTarget.contains(relatedTarget as Node | null)) setOver(false);
  };
  const drop = (event: DragEvent<HTMLElement>) => {
    if (!carriesFiles(event)) return;
    event.preventDefault();
    setOver(false);
    if (!refuseFolders(event.dataTransfer)) take([...event.dataTransfer.files], event.currentTarget);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: keyboard users attach files in the composer
    <div
      className={`drop-zone ${styles.body} ${isOver ? styles.dropTarget : ''}`}
      onDragEnter={accept}
      onDragOver={accept}
      onDragLeave={leave}
      onDrop={drop}
    >
      {children}
    </div>
  );
}
