/*
 * Writes a small WebM file from dummy parts and lets `ffprobe` parse it from standard input, which
 * must therefore be installed.
 */
import { spawnSync } from 'node:child_process';
import { expect, it } from 'vitest';
import { writeWebm } from './writeWebm';

/** Opus header with version 1, 2 channels, 312 samples to skip and 48,000 samples per second. */
const header = Uint8Array.from([...Buffer.from('OpusHead'), 1, 2, 0x38, 1, 0x80, 0xbb, 0, 0, 0, 0, 0]);

it('writes a video with its length, and with frames and audio in playback order', async () => {
  const part = (time: number, isKey = true) => ({ data: new Uint8Array(200).fill(time % 256), time, isKey });
  // The second key frame at 40,000 ms starts its own cluster. The audio at 39,990 ms also starts
  // one, because it is more than 30,000 ms after the first cluster's start.
  const video = { codec: 'V_VP8' as const, width: 640, height: 360, parts: [part(0), part(500, false), part(40_000)] };
  const sound = { channels: 2, sampleRate: 48_000, header, parts: [part(0), part(20), part(39_990)] };
  const bytes = await writeWebm(video, sound, 41_000).arrayBuffer();
  const probe = ['-v', 'error', '-of', 'json', '-show_packets', '-show_format', '-show_streams', '-i', 'pipe:0'];
  const { stdout } = spawnSync('ffprobe', probe, { input: new Uint8Array(bytes) });
  const { packets, format, streams } = JSON.parse(stdout.toString());
  // The last part starts at 40 s, so 41 can only come from the duration passed to `writeWebm`.
  expect(Number(format.duration)).toBe(41);
  expect(streams).toMatchObject([{ codec_name: 'vp8', width: 640, height: 360 }, { codec_name: 'opus' }]);
  // `ffprobe` prints times and sizes as strings, but the stream index as a number.
  const told = packets.map(({ stream_index: track, pts_time: time, size }: Record<string, string>) => [
    track,
    Number(time),
    Number(size),
  ]);
  // The player skips the first 312 samples, so the audio must start 0.007 s before the video.
  expect(told).toEqual([
    [0, 0, 200],
    [1, -0.007, 200],
    [1, 0.013, 200],
    [0, 0.5, 200],
    [1, 39.983, 200],
    [0, 40, 200],
  ]);
});
