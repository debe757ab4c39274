import { mkdtemp, open, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { nativeImage } from 'electron';
import { type PictureFacts, pictureFacts } from '../../../common/pictureFacts';
import { findTrimmer } from '../trimming/findTrimmer';
import { runTrimmer } from '../trimming/runTrimmer';

/**
 * The largest picture that the host opens itself: it answers nobody meanwhile, and a camera's photo takes it seconds.
 */
const MOST_PIXELS_HERE = 6_000_000;
/** The size stands behind whatever a camera has noted. */
const HEAD_BYTES = 1_048_576;

async function factsOf(path: string): Promise<PictureFacts | null> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(HEAD_BYTES), 0, HEAD_BYTES, 0);
    return pictureFacts(buffer.subarray(0, bytesRead));
  } finally {
    await file.close();
  }
}

/** By the numbers that cameras use. */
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

/** Shrinks in a program of its own, so that the host goes on answering. */
async function shrinkApart(path: string, { orientation }: PictureFacts, width: number): Promise<Buffer> {
  const folder = await mkdtemp(join(tmpdir(), 'small-picture-'));
  const target = join(folder, 'small.png');
  try {
    const filter = `${turns[orientation] ?? ''}scale=${width}:-1`;
    const source = ['-noautorotate', '-f', 'image2', '-pattern_type', 'none', '-i', path];
    await runTrimmer([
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

/** A picture in this width, as a PNG; empty for a file that is no picture. */
export async function shrinkPicture(path: string, width: number): Promise<Buffer> {
  const facts = await factsOf(path);
  if (!facts) return Buffer.alloc(0);
  if (facts.width * facts.height > MOST_PIXELS_HERE && findTrimmer()) return shrinkApart(path, facts, width);
  const image = nativeImage.createFromPath(path);
  return image.isEmpty() ? Buffer.alloc(0) : image.resize({ width }).toPNG();
}
