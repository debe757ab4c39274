/*
 * Checks that audio is cut in whole packets and stays aligned with the video. The first two tests
 * create real files, so they need ffmpeg with the libvpx, libopus and libvorbis encoders. The
 * others use made-up packets or bytes.
 */
import { execFileSync } from 'node:child_process';
import { expect, it } from 'vitest';
import { copySound, packetsInSegments } from './copySound';
import { opusPacketMs, readRecordedSound } from './readRecordedSound';

const createVideo = (...args: string[]) => {
  const sources = ['-f', 'lavfi', '-i', 'color=navy:s=64x36:d=4:r=30', '-f', 'lavfi', '-i', 'sine=d=4'];
  const written = execFileSync('ffmpeg', ['-v', 'error', ...sources, '-c:v', 'libvpx', ...args, '-']);
  return new Blob([new Uint8Array(written)]);
};

it('copies the audio of a recording without re-encoding it, even if the file does not contain the length of the recording', async () => {
  const live = createVideo('-c:a', 'libopus', '-f', 'webm', '-live', '1');
  const recorded = await readRecordedSound(live);
  const segments = [
    { start: 1, end: 2 },
    { start: 3, end: 3.5 },
  ];
  const sound = recorded && copySound(recorded, segments);
  expect(sound).toMatchObject({ channels: 1, sampleRate: 48_000 });
  // The segments keep 1.5 s, which is 75 packets of 20 ms, so the last one starts at about 1480
  // ms. The precision of -2 below allows a difference of less than 50 ms.
  expect(sound?.parts).toHaveLength(75);
  expect(sound?.parts.at(-1)?.time).toBeCloseTo(1480, -2);
});

it('`readRecordedSound` returns null for a video without audio, and undefined for an unsupported audio codec', async () => {
  expect(await readRecordedSound(createVideo('-an', '-f', 'webm'))).toBeNull();
  expect(await readRecordedSound(createVideo('-c:a', 'libvorbis', '-f', 'webm'))).toBeUndefined();
});

it('keeps audio and video in sync over many cuts', () => {
  const packet = (at: number) => ({ data: new Uint8Array(), time: at * 20, length: 20, isKey: true });
  const packets = Array.from({ length: 5000 }, (_, at) => packet(at));
  const segments = Array.from({ length: 90 }, (_, at) => ({ start: at + 0.009, end: at + 0.5 }));
  const parts = packetsInSegments(packets, segments);
  const times = parts.map(({ time }) => time);
  expect(times).toEqual(times.toSorted((a, b) => a - b));
  // Each segment lasts 491 ms, which isn't a whole number of packets. Over 90 cuts, even a few
  // milliseconds of error per cut would exceed the limit of two packets if they added up.
  expect(Math.abs(parts.length * 20 - 90 * 491)).toBeLessThan(40);
});

it('does not fill a gap in the audio with audio from a removed part', () => {
  const packets = [0, 20, 1980, 2000].map((time) => ({
    data: new Uint8Array([time / 20]),
    time,
    length: 20,
    isKey: true,
  }));
  const parts = packetsInSegments(packets, [
    { start: 0, end: 1 },
    { start: 2, end: 3 },
  ]);
  // The second segment starts at 1000 ms in the new video. The packet at 1980 ms would land at 980
  // ms, before the limit of 990 ms, so it is skipped. The next lands at 1000 ms, and the silence
  // after 40 ms remains.
  expect(parts.map(({ time }) => time)).toEqual([0, 20, 1000]);
});

// In the third row, the second byte matters: it gives three frames of 20 ms, hence 60 ms.
it.each([
  [0x78, 0, 20],
  [0x08, 0, 20],
  [0x7b, 3, 60],
  [0xe0, 0, 2.5],
])('reads the duration of an Opus packet that begins with the bytes %i and %i: %d ms', (first, second, length) => {
  expect(opusPacketMs(Uint8Array.of(first, second))).toBe(length);
});
