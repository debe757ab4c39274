// @vitest-environment jsdom
import { act, useState } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { settle } from '../../foundation/testing/settle';
import type { LocalCapture } from '../clips/localCaptures';
import { posterFrameOf, posterSize } from './posterFrameOf';
import { videoThumbnails as useVideoThumbnails } from './videoThumbnails';

// Keeps the real `posterSize` for the size test below and replaces only `posterFrameOf`, which
// would need a real video decoder.
vi.mock('./posterFrameOf', async (original) => ({ ...(await original<object>()), posterFrameOf: vi.fn() }));

const video = (name: string, sizeBytes = 1): LocalCapture => ({
  id: name,
  savedPath: `/${name}.webm`,
  savedAt: '',
  kind: 'video',
  sizeBytes,
});

/**
 * Created outside the component, so that it stays the same object between renders and doesn't
 * restart the effect of the hook.
 */
const bridge = {
  videoAddress: vi.fn(async ({ path }: { path: string }) => `film:${path}`),
  saveVideoThumbnail: vi.fn(async () => null),
};
/**
 * Replaced by the state setter when `Captures` renders, so that the test can change the list from
 * outside.
 */
let list = (_captures: LocalCapture[]) => {};

function Captures() {
  const [history, setHistory] = useState<LocalCapture[]>([]);
  useVideoThumbnails(history, setHistory, bridge);
  list = setHistory;
  return history.map(({ id, thumbnailDataUrl }) => <i key={id}>{`${id}:${thumbnailDataUrl ?? '-'} `}</i>);
}

it('continues with the next thumbnail when a video is broken', async () => {
  vi.stubGlobal('fetch', async () => ({ blob: async () => new Blob(['film']) }));
  // The first call, for "broken", fails. Later calls succeed.
  vi.mocked(posterFrameOf).mockRejectedValueOnce(new Error('broken')).mockResolvedValue('data:poster');
  await pageForTest()(<Captures />);
  // At 300 MiB, "huge" exceeds the limit of 256 MiB and is skipped before its address is
  // requested.
  const captures = [video('broken'), video('huge', 300 * 1024 * 1024), video('good')];
  const shown = () => [...document.querySelectorAll('i')].map(({ textContent }) => textContent).join('');
  // The second turn passes the captures without thumbnails again. The finished poster must return
  // from memory, and neither "broken" nor "huge" may be tried again. The call counts below
  // therefore cover both turns.
  for (let turn = 0; turn < 2; turn++) {
    await act(async () => list(captures));
    await act(settle);
    expect(shown()).toBe('broken:- huge:- good:data:poster ');
  }
  expect(bridge.videoAddress.mock.calls).toEqual([[{ path: '/broken.webm' }], [{ path: '/good.webm' }]]);
  expect(bridge.saveVideoThumbnail).toHaveBeenCalledOnce();
});

// A width of 320 is below the limit of 420 and stays. For 1920 × 1080, the height is 1080 / 1920 ×
// 420 = 236.25, rounded to 236.
it.each([
  [
    { width: 320, height: 180 },
    { width: 320, height: 180 },
  ],
  [
    { width: 1920, height: 1080 },
    { width: 420, height: 236 },
  ],
])('scales the thumbnail of a video with the size %o to %o', (size, poster) =>
  expect(posterSize(size)).toEqual(poster),
);
