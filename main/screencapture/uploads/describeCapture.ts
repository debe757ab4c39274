import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { captureFileKindOf } from '../../../common/captureFiles';
import { entryOfNow, indexFolderFor, type RecorderIndexEntry, readRecorderIndex } from './recorderIndex';

/** A recording can have gigabytes: in small pieces it takes more than twice as long. */
const READ_BYTES = 1024 * 1024;

interface CaptureDescription {
  /** As in the list of saved captures. */
  id: string;
  /** ISO 8601. */
  savedAt: string;
  sizeBytes: number;
  /** None for a kind of file that is no capture. */
  contentType?: string;
  /** MD5 in Base64, which the storage compares with what arrives. */
  checksum: string;
  /** The recording that an earlier state of it is in the library. */
  cloud?: RecorderIndexEntry;
}

/** What the recorder service is told of a capture before it is sent. */
export async function describeCapture(savedPath: string): Promise<CaptureDescription> {
  const { mtime, mtimeMs, size } = await stat(savedPath);
  const hash = createHash('md5');
  await pipeline(createReadStream(savedPath, { highWaterMark: READ_BYTES }), hash);
  const cloud = entryOfNow(await readRecorderIndex(indexFolderFor(savedPath)), savedPath);
  return {
    id: `${mtimeMs}-${basename(savedPath)}`,
    savedAt: mtime.toISOString(),
    sizeBytes: size,
    contentType: captureFileKindOf(savedPath)?.contentType,
    checksum: hash.digest('base64'),
    ...(cloud && { cloud }),
  };
}
