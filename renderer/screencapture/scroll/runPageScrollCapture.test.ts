// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { platform } from '../../foundation/platform/platform';
import { fakeMedia } from '../testMedia';
import { runPageScrollCapture, type ScrollTexts } from './runPageScrollCapture';

vi.mock('./playStream', () => ({ playStream: async () => document.createElement('video') }));

const texts = { labels: {}, ready: '' } as unknown as ScrollTexts;

it('fails when the captured window closes before the user has started the capture', async () => {
  const end = vi.fn(async () => {});
  Object.assign(platform.screencapture, {
    beginScrollCapture: async () => ({ area: null }),
    endScrollCapture: end,
    onScrollCaptureCommand: () => () => {},
  });
  const { media, streams } = fakeMedia();
  const capture = runPageScrollCapture({ target: { kind: 'window', sourceId: 'window:1:0' }, texts }, media);
  // Marks the rejection as handled, since it can happen before the expectation below is attached.
  capture.catch(() => {});
  await vi.waitFor(() => expect(streams).toHaveLength(1));
  // Lets the pending promise callbacks run, so that the capture already listens for the end of the
  // track when it is lost.
  await new Promise((resolve) => setTimeout(resolve));
  streams[0]?.tracks[0]?.lose();
  await expect(capture).rejects.toThrow('was closed');
  // The host must be told to close the capture on failure too, with `finished` false because no
  // image was made.
  expect(end).toHaveBeenCalledWith({ finished: false });
});
