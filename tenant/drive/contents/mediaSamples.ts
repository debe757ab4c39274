/*
 * Produces sample images, sounds and videos from a drawn landscape or a written hum, which ffmpeg
 * converts where the format requires it. `mediaSample` looks for the requested ending and look in
 * a map shared by all calls, and starts `make` in a temporary folder only if nothing is found
 * there. The folder is removed once the bytes are in memory.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { writeHum } from '../../files/writeHum';
import { drawLandscape } from '../../images/drawLandscape';
import { ffmpeg } from '../../recorder/ffmpeg';

const landscapes: [string, string, string][] = [
  ['#8fb8de', '#6f8f72', '#33503f'],
  ['#f2a65a', '#a4586b', '#3b2d4a'],
  ['#bcd8e8', '#8ea9b5', '#4f6b78'],
  ['#f4d58d', '#bf8b5e', '#6b4a3a'],
  ['#7ec4cf', '#3f8f8a', '#1f4e5a'],
];
/**
 * Taking a number modulo this count gives a valid look, since `make` uses the look as an index
 * into `landscapes` without checking it.
 */
export const SAMPLE_LOOKS = landscapes.length;

const imageEndings = ['jpg', 'webp', 'gif'];
const videoCodings: Record<string, string> = {
  webm: '-c:v libvpx -deadline realtime -cpu-used 16 -threads 2 -b:v 300k -c:a libopus',
  mp4: '-c:v libx264 -preset ultrafast -c:a aac -movflags +faststart',
  mov: '-c:v libx264 -preset ultrafast -c:a aac -movflags +faststart',
};
/**
 * The looped image and the sine tone have no end of their own, so this limit is what makes ffmpeg
 * stop.
 */
const VIDEO_SECONDS = '12';

/** Creates a video that pans over an image, with a soft hum. */
const makePanningVideo = (image: string, video: string, ending: string) =>
  ffmpeg(
    ...['-loop', '1', '-framerate', '10', '-i', image, '-f', 'lavfi', '-i', 'sine=f=196:r=48000'],
    ...['-vf', "scale=800:-2,crop=640:400:x='80+80*sin(t/2)':y='50+50*cos(t/3)',format=yuv420p", '-af', 'volume=0.05'],
    ...['-t', VIDEO_SECONDS, ...(videoCodings[ending] ?? '').split(' '), video],
  );

async function make(ending: string, look: number, folder: string): Promise<Buffer> {
  const result = join(folder, `sample.${ending}`);
  const colors = landscapes[look] as [string, string, string];
  if (['mp3', 'm4a', 'ogg', 'wav'].includes(ending)) {
    const hum = writeHum(20 + 10 * look);
    if (ending === 'wav') return hum;
    const source = join(folder, 'hum.wav');
    await writeFile(source, hum);
    await ffmpeg('-i', source, '-ar', '48000', result);
    return readFile(result);
  }
  const image = join(folder, 'image.png');
  await writeFile(image, drawLandscape(colors));
  if (ending === 'png') return readFile(image);
  if (imageEndings.includes(ending)) {
    // The height -2 keeps the proportions and makes ffmpeg choose an even number.
    await ffmpeg('-i', image, '-vf', `scale=${ending === 'gif' ? 480 : 1920}:-2`, result);
    return readFile(result);
  }
  await makePanningVideo(image, result, ending);
  return readFile(result);
}

/**
 * Promises are stored instead of buffers, so calls that arrive while a sample is being made wait
 * for the same one. They all receive the same buffer and must not modify it.
 */
const made = new Map<string, Promise<Buffer>>();

/**
 * Returns an image, video or audio file in one of a few variants. Each variant is created only once, because this can
 * take seconds.
 */
export function mediaSample(ending: string, look: number): Promise<Buffer> {
  const key = `${ending} ${look}`;
  const known = made.get(key);
  if (known) return known;
  // Each run has its own folder, so the fixed file names in `make` cannot collide when several
  // samples are made at once.
  const making = mkdtemp(join(tmpdir(), 'stand-in-media-')).then((folder) =>
    make(ending, look, folder).finally(() => rm(folder, { recursive: true, force: true })),
  );
  made.set(key, making);
  // A failed attempt is forgotten so that the next call tries again. Those who already wait for
  // `making` still get the error.
  making.catch(() => made.delete(key));
  return making;
}
