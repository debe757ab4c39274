import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import { log } from '../../foundation/log/log';
import { getOsName } from '../../foundation/systemInfo';
import { uniqueId } from '../../foundation/utils/timing';
import type { AttachmentItem } from '../../server/chatAdapters/records';
import { type Notice, validateDroppedFiles } from '../uploads/validateDroppedFiles';
import { addFiles } from './addFiles';
import { filesArriving } from './filesArriving';
import { localPathOf, thumbnailOf } from './makeAttachmentPreview';

/** How a composer takes files; it brings its own checks, which tell the person what they refuse. */
export interface AttachmentOptions {
  /** False when this chat takes no files. */
  filesAllowed?: boolean;
  onFilesRefused?: () => void;
  addMultimediaMsg: (item: AttachmentItem) => void;
  /** Whether that many more files fit. */
  checkAttachmentLimit: (count: number) => boolean;
  validateTarnisFiles: (files: File[]) => boolean;
  dialogue: (notice: Notice) => void;
}

const TAG = '[SendBar/paste]';

export function refuseFilesIfOff(
  event: Pick<Event, 'preventDefault'>,
  { filesAllowed = true, onFilesRefused }: Pick<AttachmentOptions, 'filesAllowed' | 'onFilesRefused'>,
): boolean {
  if (filesAllowed) return false;
  event.preventDefault();
  onFilesRefused?.();
  return true;
}

const isPicture = (files: readonly File[]) => files.length === 1 && files[0]?.type.startsWith('image/');

/** A picture that was copied, and never was a file. */
async function addCopiedPicture(picture: File, add: (item: AttachmentItem) => void): Promise<void> {
  const fileObj = new File([picture], `${Date.now()}.png`, { type: picture.type || 'image/png' });
  add({ type: 'clipboardImage', id: uniqueId(), thumbURL: await thumbnailOf(fileObj), fileObj });
}

/** Takes the files of a clipboard that has no text. */
export async function pasteClipboardItems(
  event: ClipboardEvent,
  pasteText: () => void,
  options: AttachmentOptions,
): Promise<void> {
  const { clipboardData } = event;
  if (!clipboardData) return;
  const types = [...clipboardData.types];
  const files = [...clipboardData.files];
  const text = clipboardData.getData('text/plain').trim();
  // The system's file manager gives the names of copied files as text beside them.
  const areFiles = types.includes('text/plain') && types.includes('Files') && (types.length === 2 || !text);
  const isFileCopy = getOsName() === 'Mac OS' && areFiles;
  log.debug('[SendBar] paste items', types);
  if (text && !isFileCopy) {
    pasteText();
    return;
  }
  if (files.length === 0 || refuseFilesIfOff(event, options)) return;
  event.preventDefault();
  if (!options.checkAttachmentLimit(files.length) || !options.validateTarnisFiles(files)) return;
  const refused = files.findIndex((file) => !validateDroppedFiles([file], options.dialogue));
  await addFiles(refused < 0 ? files : files.slice(0, refused), options.addMultimediaMsg);
}

/** What a paste into a composer does: files from the disk and copied pictures are attached, anything else is text. */
export async function handleComposerPaste(
  event: ClipboardEvent,
  pasteText: () => void = () => {},
  options: AttachmentOptions,
): Promise<void> {
  if (!isDesktopBuild) return pasteClipboardItems(event, pasteText, options);
  const files = [...(event.clipboardData?.files ?? [])];
  const fromDisk = files.filter(localPathOf);
  const hasText = Boolean(event.clipboardData?.getData('text/plain').trim());
  if (fromDisk.length === 0 && (files.length === 0 || hasText)) {
    event.preventDefault();
    pasteText();
    return;
  }
  if (refuseFilesIfOff(event, options)) return;
  event.preventDefault();
  try {
    if (fromDisk.length > 0) {
      if (!options.checkAttachmentLimit(fromDisk.length) || !options.validateTarnisFiles(fromDisk)) return;
      const accepted = fromDisk.filter((file) => validateDroppedFiles([file], options.dialogue));
      await addFiles(accepted, options.addMultimediaMsg);
    } else if (isPicture(files)) {
      if (options.checkAttachmentLimit(1))
        await filesArriving(addCopiedPicture(files[0] as File, options.addMultimediaMsg));
    } else await pasteClipboardItems(event, pasteText, options);
  } catch (failure) {
    log.error(TAG, failure);
  }
}
