import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import { log } from '../../foundation/log/log';
import { getOsName } from '../../foundation/systemInfo';
import { uniqueId } from '../../foundation/utils/timing';
import type { AttachmentItem } from '../../server/chatAdapters/records';
import { type Notice, refuseFolders, validateDroppedFiles } from '../uploads/validateDroppedFiles';
import { localPathOf, makeAttachmentPreview } from './makeAttachmentPreview';

/** How a composer checks and adds files. The checks tell the user why a file is refused. */
export interface AttachmentOptions {
  /** False when this chat doesn't allow files. */
  filesAllowed?: boolean;
  onFilesRefused?: () => void;
  addMultimediaMsg: (item: AttachmentItem) => void;
  checkAttachmentLimit: (count: number) => boolean;
  validateTarnisFiles: (files: File[]) => boolean;
  dialogue: (notice: Notice) => void;
}

/** True when the draft has space for these files and none of them is refused. */
export const validateAttachments = (files: File[], options: AttachmentOptions): boolean =>
  options.checkAttachmentLimit(files.length) && options.validateTarnisFiles(files);

function refuseFilesIfOff(
  event: Pick<Event, 'preventDefault'>,
  { filesAllowed = true, onFilesRefused }: Pick<AttachmentOptions, 'filesAllowed' | 'onFilesRefused'>,
): boolean {
  if (filesAllowed) return false;
  event.preventDefault();
  onFilesRefused?.();
  return true;
}

/** Creates an attachment from a copied image that is not a file on the disk. */
function copiedImage(image: File): AttachmentItem {
  const fileObj = new File([image], `${Date.now()}.png`, { type: image.type || 'image/png' });
  return { type: 'clipboardImage', id: uniqueId(), fileObj };
}

const isSingleImage = (files: readonly File[]) => files.length === 1 && files[0]?.type.startsWith('image/');
const isWebAddress = (text: string) => /^https?:\/\/\S+$/i.test(text);

/** Pastes the clipboard's text, or attaches its files if there is no text. */
function pasteClipboardItems(event: ClipboardEvent, pasteText: () => void, options: AttachmentOptions): void {
  const { clipboardData } = event;
  if (!clipboardData) return;
  const types = [...clipboardData.types];
  const files = [...clipboardData.files];
  const text = clipboardData.getData('text/plain').trim();
  // On macOS, the clipboard of copied files also contains their names as text, which must not be pasted instead of the
  // files.
  const areFiles = types.includes('text/plain') && types.includes('Files') && (types.length === 2 || !text);
  const isFileCopy = getOsName() === 'Mac OS' && areFiles;
  log.debug('[SendBar] paste items', types);
  if (text && !isFileCopy) {
    pasteText();
    return;
  }
  if (files.length === 0 || refuseFilesIfOff(event, options)) return;
  event.preventDefault();
  if (refuseFolders(clipboardData)) return;
  if (!validateAttachments(files, options)) return;
  for (const file of files) {
    if (!validateDroppedFiles([file], options.dialogue)) return;
    options.addMultimediaMsg(makeAttachmentPreview(file));
  }
}

/**
 * Handles a paste into a composer: files from the disk are attached, and so is a copied image if there is no text, or
 * only its link. Anything else is pasted as text.
 */
export function handleComposerPaste(
  event: ClipboardEvent,
  pasteText: () => void = () => {},
  options: AttachmentOptions,
): void {
  if (!isDesktopBuild) {
    pasteClipboardItems(event, pasteText, options);
    return;
  }
  const files = [...(event.clipboardData?.files ?? [])];
  const fromDisk = files.filter(localPathOf);
  const text = event.clipboardData?.getData('text/plain').trim() ?? '';
  // Edited screenshots are copied together with their link. Chats get the image, and other text fields the link. A
  // cell of a spreadsheet also contains HTML, and is pasted as text.
  const isLinkOfImage =
    options.filesAllowed !== false &&
    isSingleImage(files) &&
    isWebAddress(text) &&
    !event.clipboardData?.getData('text/html');
  const hasText = text !== '' && !isLinkOfImage;
  if (fromDisk.length === 0 && (files.length === 0 || hasText)) {
    event.preventDefault();
    pasteText();
    return;
  }
  if (refuseFilesIfOff(event, options)) return;
  event.preventDefault();
  if (event.clipboardData && refuseFolders(event.clipboardData)) return;
  const { addMultimediaMsg, dialogue } = options;
  if (fromDisk.length > 0) {
    if (!validateAttachments(fromDisk, options)) return;
    for (const file of fromDisk) {
      if (validateDroppedFiles([file], dialogue)) addMultimediaMsg(makeAttachmentPreview(file));
    }
  } else if (isSingleImage(files)) {
    if (validateAttachments(files, options)) addMultimediaMsg(copiedImage(files[0] as File));
  } else pasteClipboardItems(event, pasteText, options);
}
