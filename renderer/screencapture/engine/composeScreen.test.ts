// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { FakeTrack } from '../testMedia';
import { composeScreen } from './composeScreen';

const postMessage = vi.fn();
beforeEach(() => {
  // `composeScreen` constructs the generator with an init object, but a fake track expects its
  // kind, so this subclass ignores the argument and passes `video` itself.
  const track = class extends FakeTrack {
    constructor() {
      super('video');
    }
  };
  vi.stubGlobal(
    'Worker',
    class {
      postMessage = postMessage;
    },
  );
  vi.stubGlobal('MediaStreamTrackProcessor', class {});
  vi.stubGlobal('MediaStreamTrackGenerator', track);
});

const compose = async (options: Parameters<typeof composeScreen>[1], refuses = false) => {
  const track = new FakeTrack('video', { width: 2560, height: 1600 });
  // A rejection makes `composeScreen` log a warning and call itself again without the output size.
  if (refuses) track.applyConstraints = () => Promise.reject(new Error('no scaling'));
  const composed = await composeScreen(track as unknown as MediaStreamTrack, options);
  return { size: composed?.size, isScreen: composed?.track === (track as unknown), scaled: track.settings.width };
};

it('scales a screen down to the selected size if Chromium supports this', async () => {
  const box = { width: 1920, height: 1080 };
  // The height limits the scale: 1080 / 1600 = 0.675 is less than 1920 / 2560 = 0.75, and 2560 *
  // 0.675 = 1728. Nothing is cropped, so the screen's own track is returned.
  expect(await compose({ outputSize: box })).toEqual({
    size: { width: 1728, height: 1080 },
    isScreen: true,
    scaled: 1728,
  });
  // A recording is never enlarged, so the size stays the same and `composeScreen` returns null.
  expect((await compose({ outputSize: { width: 3840, height: 2160 } })).size).toBeUndefined();
  expect((await compose({ outputSize: box }, true)).size).toBeUndefined();
});

it('crops the frames to the area that the user records, at even coordinates', async () => {
  const cropRect = { x: 100.5, y: 7, width: 301.5, height: 201 };
  expect((await compose({ cropRect, screenScaleFactor: 2 })).size).toEqual({ width: 602, height: 402 });
  expect(postMessage.mock.lastCall?.[0].visibleRect).toEqual({ x: 200, y: 14, width: 602, height: 402 });
  await compose({ cropRect: { x: 2500, y: 1590, width: 60, height: 10 }, outputSize: { width: 30, height: 5 } });
  // The scale is 0.5, and the height of 5 is rounded up to 6. Half of 1590 would be 795, but the
  // scaled screen is 800 pixels high, so the area has to begin at 800 - 6 = 794.
  expect(postMessage.mock.lastCall?.[0].visibleRect).toEqual({ x: 1250, y: 794, width: 30, height: 6 });
});
