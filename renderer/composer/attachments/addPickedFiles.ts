import type { ChangeEvent } from 'react';
import { validateDroppedFiles } from '../uploads/validateDroppedFiles';
import type { AttachmentOptions } from './handleComposerPaste';
import { makeAttachmentPreview } from './makeAttachmentPreview';

/** For the change of a file input. It is emptied, so that the same files can be chosen again. */
export function addPickedFiles(
  { target }: ChangeEvent<HTMLInputElement>,
  { dialogue, checkAttachmentLimit, validateTarnisFiles, addMultimediaMsg }: AttachmentOptions,
): void {
  const files = [...(target.files ?? [])];
  target.value = '';
  if (!validateDroppedFiles(files, dialogue)) return;
  if (!checkAttachmentLimit(files.length) || !validateTarnisFiles(files)) return;
  for (const file of files) addMultimediaMsg(makeAttachmentPreview(file));
}
