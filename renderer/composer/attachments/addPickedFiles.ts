import type { ChangeEvent } from 'react';
import { validateDroppedFiles } from '../uploads/validateDroppedFiles';
import { addFiles } from './addFiles';
import type { AttachmentOptions } from './handleComposerPaste';

/** For the change of a file input. It is emptied, so that the same files can be chosen again. */
export async function addPickedFiles(
  { target }: ChangeEvent<HTMLInputElement>,
  { dialogue, checkAttachmentLimit, validateTarnisFiles, addMultimediaMsg }: AttachmentOptions,
): Promise<void> {
  const files = [...(target.files ?? [])];
  target.value = '';
  if (files.length === 0 || !validateDroppedFiles(files, dialogue)) return;
  if (!checkAttachmentLimit(files.length) || !validateTarnisFiles(files)) return;
  await addFiles(files, addMultimediaMsg);
}
