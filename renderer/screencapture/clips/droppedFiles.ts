/*
 * Decides which dragged files can be uploaded and turns them into local captures. While files are
 * dragged, the check relies on content types alone and is lenient. After the drop, names and paths
 * are available, and the sorting by file extension makes the final decision.
 */
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { captureFileTypeList, captureFileTypeOf, captureFileTypes } from '../../recorder/captureFileTypes';
import type { LocalCapture } from './localCaptures';

const LONGEST_ID = 255;
/**
 * The blank entry lets files through whose type the browser doesn't know. Their extension is
 * checked after the drop.
 */
const contentTypes = new Set(['', 'video/x-m4v', ...Object.values(captureFileTypes).map((type) => type.contentType)]);

type DraggedItem = Pick<DataTransferItem, 'kind' | 'type'>;

/** False only if all dragged files have an unsupported type. Files of an unknown type count as supported. */
export function dropHasSupportedFile(items: Iterable<DraggedItem>): boolean {
  const files = [...items].filter(({ kind }) => kind === 'file');
  return files.length === 0 || files.some(({ type }) => contentTypes.has(type));
}

/**
 * The ID consists of the modification time and the name, so dropping an unchanged file twice gives
 * the same ID. The title loses only the last extension: "a.b.mp4" becomes "a.b", while ".png"
 * would become empty and so keeps its full name.
 */
function toCapture(file: File, savedPath: string, kind: LocalCapture['kind']): LocalCapture {
  const changedAt = Number.isFinite(file.lastModified) ? file.lastModified : Date.now();
  return {
    id: `${changedAt}-${file.name}`.slice(0, LONGEST_ID),
    savedPath,
    savedAt: new Date(changedAt).toISOString(),
    kind,
    sizeBytes: file.size,
    title: file.name.replace(/\.[^.]*$/, '') || file.name,
  };
}

interface SortedFiles {
  accepted: LocalCapture[];
  /** Error message about the rejected files. Empty when all files are accepted. */
  message: string;
}

export function sortDroppedFiles(files: readonly File[], pathOf: (file: File) => string): SortedFiles {
  const accepted: LocalCapture[] = [];
  const unsupported: string[] = [];
  let isAnyNotOnDisk = false;
  for (const file of files) {
    const type = captureFileTypeOf(file.name);
    // The path is looked up only for supported types. An empty path sends the file to the "save
    // first" message.
    const path = type && pathOf(file);
    if (!type) unsupported.push(file.name);
    else if (path) accepted.push(toCapture(file, path, type.kind));
    else isAnyNotOnDisk = true;
  }
  const types = captureFileTypeList;
  const [name = ''] = unsupported;
  const count = unsupported.length;
  // The order is the priority, as only the first text is shown. With one unsupported file and one
  // that isn't on disk, the user reads about the unsupported one.
  const messages = [
    count === 1 && translateFormat('recorder_drop_unsupported_one', { name, types }),
    count > 1 && translateFormat('recorder_drop_unsupported_many', { count: String(count), types }),
    isAnyNotOnDisk && translator.__('recorder_drop_save_first'),
  ];
  return { accepted, message: messages.find((text) => typeof text === 'string') ?? '' };
}
