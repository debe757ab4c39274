import type { ChangeEvent } from 'react';
import { validateDroppedFiles } from '../uploads/validateDroppedFiles';
import { type AttachmentOptions, validateAttachments } from './handleComposerPaste';
import { makeAttachmentPreview } from './makeAttachmentPreview';

/** Called when the user has picked files. The input is cleared, so that the same files can be picked again. */
export function addPickedFiles({ target }: ChangeEvent<HTMLInputElement>, options: AttachmentOptions): void {
  const files = [...(target.files ?? [])];
  target.value = '';
  if (!validateDroppedFiles(files, options.dialogue) || !validateAttachments(files, options)) return;
  for (const file of files) options.addMultimediaMsg(makeAttachmentPreview(file));
}
