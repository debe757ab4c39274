import { mkdtemp, open, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { nativeImage } from 'electron';
import { type ImageFacts, imageFacts } from '../../../common/imageFacts';
import { findFfmpeg } from '../trimming/findFfmpeg';
import { runFfmpeg } from '../trimming/runFfmpeg';

/**
 * Images with more pixels are shrunk in another process, because decoding a camera photo would block the host for
 * seconds.
 */
const MOST_PIXELS_HERE = 6_000_000;
/**
 * Bytes at the start of an image file that are searched for the size of the image. Cameras store other data before it.
 */
const HEAD_BYTES = 1_048_576;

async function factsOf(path: string): Promise<ImageFacts | null> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(HEAD_BYTES), 0, HEAD_BYTES, 0);
    return imageFacts(buffer.subarray(0, bytesRead));
  } finally {
    await file.close();
  }
}

/** ffmpeg filters that rotate an image upright. The index is the EXIF orientation, from 1 to 8. */
const turns = [
  '',
  '',
  'hflip,',
  'hflip,vflip,',
  'vflip,',
  'transpose=0,',
  'transpose=1,',
  'transpose=3,',
  'transpose=2,',
];

/** Shrinks the image with ffmpeg, so that the host isn't blocked. */
async function shrinkApart(path: string, { orientation }: ImageFacts, width: number): Promise<Buffer> {
  const folder = await mkdtemp(join(tmpdir(), 'small-picture-'));
  const target = join(folder, 'small.png');
  try {
    const filter = `${turns[orientation] ?? ''}scale=${width}:-1`;
    const source = ['-noautorotate', '-f', 'image2', '-pattern_type', 'none', '-i', path];
    await runFfmpeg([
      '-v',
      'error',
      ...source,
      '-vf',
      filter,
      '-frames:v',
      '1',
      '-f',
      'image2',
      '-update',
      '1',
      target,
    ]);
    return await readFile(target);
  } finally {
    await rm(folder, { recursive: true, force: true }).catch(() => {});
  }
}

/** Returns the image as a PNG with this width. Empty when the file isn't an image. */
export async function shrinkImage(path: string, width: number): Promise<Buffer> {
  const facts = await factsOf(path);
  if (!facts) return Buffer.alloc(0);
  if (facts.width * facts.height > MOST_PIXELS_HERE && findFfmpeg()) return shrinkApart(path, facts, width);
  const image = nativeImage.createFromPath(path);
  return image.isEmpty() ? Buffer.alloc(0) : image.resize({ width }).toPNG();
}
