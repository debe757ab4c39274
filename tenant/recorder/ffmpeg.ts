import { execFile } from 'node:child_process';
import { rename } from 'node:fs/promises';
import { promisify } from 'node:util';

const run = promisify(execFile);
export const ffmpeg = (...options: string[]) => run('ffmpeg', ['-v', 'error', '-y', ...options]);

export interface MediaFacts {
  width: number;
  height: number;
  /** Length of the video. Null for an image. */
  seconds: number | null;
}

/** Returns the size of a video or image, and the length of a video. Null for any other file. */
export async function probeMedia(path: string): Promise<MediaFacts | null> {
  try {
    const what = 'stream=width,height:format=duration';
    const { stdout } = await run('ffprobe', [
      '-v',
      'error',
      '-select_streams',
      'v',
      '-show_entries',
      what,
      '-of',
      'json',
      path,
    ]);
    const { streams, format } = JSON.parse(stdout);
    const { width, height } = streams[0];
    return { width, height, seconds: Number(format.duration) || null };
  } catch {
    return null;
  }
}

/** Adds the length and an index to a recorded video, because players can't seek without them. */
export async function indexVideo(path: string, type: string): Promise<void> {
  const indexed = `${path}.indexed`;
  const format = type === 'video/webm' ? ['-f', 'webm'] : ['-f', 'mp4', '-movflags', '+faststart'];
  await ffmpeg('-i', path, '-map', '0', '-c', 'copy', ...format, indexed);
  await rename(indexed, path);
}

export const takePoster = (video: string, poster: string) =>
  ffmpeg('-i', video, '-frames:v', '1', '-vf', 'scale=640:-2', '-f', 'mjpeg', poster);

/** Creates a video that shows the images one after the other, with a moving pointer and a soft hum. */
export async function makeVideo(path: string, images: string[], seconds: number): Promise<void> {
  const each = String(seconds / images.length);
  const inputs = images.flatMap((image) => ['-loop', '1', '-framerate', '5', '-t', each, '-i', image]);
  const joined = `${images.map((_, index) => `[${index}]`).join('')}concat=n=${images.length}[screens]`;
  const pointer = `color=0xf2994a:s=18x18:r=5,format=rgba,geq=r='r(X,Y)':g='g(X,Y)':b='b(X,Y)':a='if(lt(hypot(X-9,Y-9),8),220,0)'[pointer]`;
  const moved = `[screens][pointer]overlay=x='W/2+W/3*sin(t*0.9)':y='H/2+H/4*cos(t*0.6)':shortest=1[video]`;
  const hum = `sine=f=196:r=24000,volume=0.03`;
  const filters = [joined, pointer, moved, `${hum}[hum]`].join(';');
  const coding =
    '-c:v libvpx -pix_fmt yuv420p -quality realtime -cpu-used 16 -threads 2 -b:v 300k -g 10 -c:a libopus -f webm';
  const streams = ['-filter_complex', filters, '-map', '[video]', '-map', '[hum]', '-t', String(seconds)];
  await ffmpeg(...inputs, ...streams, ...coding.split(' '), path);
}
