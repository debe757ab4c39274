/*
 * Checks how the frames for an export are located, selected for decoding and repeated. Real videos
 * come from ffmpeg, and ffprobe's packet list is the reference for what `readRecordedFrames`
 * finds, so both programs must be installed. The selection and repetition tests need no video,
 * only made-up times.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
import { packetsToDecode } from './decodeFrames';
import { repeatedFrameTimes } from './forEachFrame';
import { readRecordedFrames } from './readRecordedFrames';

class FakeVideoFrame {
  colorSpace = { toJSON() {} };
  close() {}
}

beforeEach(() => {
  // Node has no video decoder, so each codec is reported as supported. The tests therefore cover
  // reading the file, not decoding it.
  vi.stubGlobal('VideoDecoder', { isConfigSupported: async () => ({ supported: true }) });
  vi.stubGlobal('VideoFrame', FakeVideoFrame);
});
const player = {} as HTMLVideoElement;

function createVideo(name: string, ...args: string[]) {
  const path = join(mkdtempSync(join(tmpdir(), 'film-')), name);
  const source = ['-f', 'lavfi', '-i', 'testsrc2=s=64x36:d=3:r=30', '-f', 'lavfi', '-i', 'sine=d=3'];
  execFileSync('ffmpeg', ['-v', 'error', ...source, '-g', '30', ...args, path]);
  // The order of these entries matters: each output line is later split into time, size and flags.
  const asked = ['-select_streams', 'v', '-show_entries', 'packet=pts_time,size,flags', '-of', 'csv=p=0'];
  const told = execFileSync('ffprobe', ['-v', 'error', ...asked, path]).toString();
  const packets = told.split('\n').filter(Boolean);
  return { blob: new Blob([readFileSync(path)]), packets: packets.map((line) => line.split(',')) };
}

it.each([
  ['vp09.00.51.08', 'film.webm', '-c:v', 'libvpx-vp9', '-cpu-used', '8'],
  ['vp8', 'live.webm', '-c:v', 'libvpx', '-live', '1'],
  // These files store some frames in another order than they are displayed.
  ['avc1.64000a', 'film.mp4', '-c:v', 'libx264', '-bf', '3'],
  ['avc1.64000a', 'film.mkv', '-c:v', 'libx264', '-bf', '3'],
])('finds all %s frames in %s', async (codec, name, ...args) => {
  const { blob, packets } = createVideo(name, ...args);
  const found = await readRecordedFrames(blob, player);
  expect(found?.config.codec).toBe(codec);
  expect(found?.packets).toHaveLength(90);
  // Packets are compared by position, so they must be found in stored order, not display order.
  // ffprobe gives seconds, the packets have milliseconds, and a difference below 1 ms is accepted.
  for (const [at, [time, size, flags]] of packets.entries()) {
    const packet = found?.packets[at];
    expect([packet?.size, packet?.isKey]).toEqual([Number(size), flags?.startsWith('K')]);
    expect(Math.abs((packet?.time ?? Number.NaN) - 1000 * Number(time))).toBeLessThan(1);
  }
});

it('finds no frames in a fragmented or unreadable file, so the export copies them from a player', async () => {
  const live = createVideo('live.mp4', '-c:v', 'libx264', '-movflags', 'frag_keyframe+empty_moov');
  expect(await readRecordedFrames(live.blob, player)).toBeUndefined();
  expect(await readRecordedFrames(new Blob(['no film at all']), player)).toBeUndefined();
});

it('decodes from the key frame before a segment to some frames after the segment, because frames can be stored out of order', () => {
  const packets = Array.from({ length: 90 }, (_, at) => ({ place: 0, size: 1, time: at * 100, isKey: at % 30 === 0 }));
  const needed = packetsToDecode(packets, { start: 3.5, end: 4 });
  // The last key frame up to 3500 ms is at 3000 ms. The first packet at or after 4000 ms has index
  // 40, and 16 more are allowed for, so the slice ends before index 56 and its last packet is at
  // 5500 ms.
  expect([needed[0]?.time, needed.at(-1)?.time]).toEqual([3000, 5500]);
  // No packet reaches 9 s, so everything up to the end of the file is taken.
  expect(packetsToDecode(packets, { start: 0, end: 9 })).toHaveLength(90);
});

it('the exported video repeats an unchanged frame at least every second, and when an annotation appears or disappears', () => {
  // The changes are sorted first, and 7 is dropped because it lies outside the range. 1.5 and 3.25
  // are repeats, each one second after the previous time, because the next change or the end is
  // further away than that.
  expect(repeatedFrameTimes(0, 3.5, [2.25, 0.5, 7])).toEqual([0, 0.5, 1.5, 2.25, 3.25]);
  expect(repeatedFrameTimes(1, 1.03, [])).toEqual([1]);
});
