import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { captureFileKindOf } from '../../../common/captureFiles';
import { entryInCurrentCompany, indexFolderFor, type RecorderIndexEntry, readRecorderIndex } from './recorderIndex';

/** Bytes that are read at once. Reading a large recording in smaller chunks would take more than twice as long. */
const READ_BYTES = 1024 * 1024;

interface CaptureDescription {
  /** The same ID as in the list of saved captures. */
  id: string;
  /** ISO 8601. */
  savedAt: string;
  sizeBytes: number;
  /** Absent when the file's extension isn't in `captureFileKinds`. */
  contentType?: string;
  /** MD5 in Base64. The storage server compares it with the file that it receives. */
  checksum: string;
  /** The cloud recording that was made from this file, or from an earlier version of it. */
  cloud?: RecorderIndexEntry;
}

/** Returns what the recorder service must know about a capture before the upload, such as its size and checksum. */
export async function describeCapture(savedPath: string): Promise<CaptureDescription> {
  const { mtime, mtimeMs, size } = await stat(savedPath);
  const hash = createHash('md5');
  await pipeline(createReadStream(savedPath, { highWaterMark: READ_BYTES }), hash);
  const cloud = entryInCurrentCompany(await readRecorderIndex(indexFolderFor(savedPath)), savedPath);
  return {
    id: `${mtimeMs}-${basename(savedPath)}`,
    savedAt: mtime.toISOString(),
    sizeBytes: size,
    contentType: captureFileKindOf(savedPath)?.contentType,
    checksum: hash.digest('base64'),
    ...(cloud && { cloud }),
  };
}
