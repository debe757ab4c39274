/*
 * Compares `readMp4Sound` with what `ffprobe` reports for short videos that `ffmpeg` generates
 * during the run, so both programs must be on the path. `createVideo` returns the file together
 * with the time and size of its audio packets, which serve as the expected values.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { readMp4Sound } from './readMp4Sound';

function createVideo(name: string, ...args: string[]) {
  const path = join(mkdtempSync(join(tmpdir(), 'film-')), name);
  const sources = ['-f', 'lavfi', '-i', 'color=navy:s=64x36:d=4:r=30', '-f', 'lavfi', '-i', 'sine=d=4:r=44100'];
  execFileSync('ffmpeg', ['-v', 'error', ...sources, '-c:v', 'libx264', '-c:a', 'aac', ...args, path]);
  const asked = ['-select_streams', 'a', '-show_entries', 'packet=pts_time,size', '-of', 'csv=p=0'];
  const told = execFileSync('ffprobe', ['-v', 'error', ...asked, path])
    .toString()
    .trim()
    .split('\n');
  // Without audio, `ffprobe` prints nothing and `split` still returns one empty string, which the
  // filter removes.
  return {
    blob: new Blob([readFileSync(path)]),
    packets: told.filter(Boolean).map((line) => line.split(',').map(Number)),
  };
}

it.each([
  ['film.mp4', '-ac', '2'],
  ['film.mov', '-movflags', 'faststart'],
])('finds the audio packets of %s', async (name, ...args) => {
  const { blob, packets } = createVideo(name, ...args);
  const sound = await readMp4Sound(blob);
  // The generated tone is mono, and only `film.mp4` is converted to two channels.
  expect(sound?.track).toMatchObject({ codec: 'mp4a.40.2', channels: name === 'film.mp4' ? 2 : 1, sampleRate: 44_100 });
  expect(sound?.packets.map(({ data }) => data.length)).toEqual(packets.map(([, size]) => size));
  // `ffprobe` reports seconds, hence the factor 1000. `NaN` makes the comparison fail if a packet
  // is missing.
  for (const at of [0, packets.length - 1]) {
    expect(sound?.packets[at]?.time).toBeCloseTo(1000 * (packets[at]?.[0] ?? Number.NaN), 1);
  }
});

it('`readMp4Sound` returns null for a video without audio, and undefined for a fragmented file', async () => {
  expect(await readMp4Sound(createVideo('silent.mp4', '-an').blob)).toBeNull();
  expect(await readMp4Sound(createVideo('live.mp4', '-movflags', 'frag_keyframe+empty_moov').blob)).toBeUndefined();
});
