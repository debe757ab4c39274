// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';

it('shows another camera if the first one is disconnected, and the first one again when there was no other', async () => {
  vi.useFakeTimers();
  const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  const opened: EventTarget[] = [];
  let cameras = 1;
  // Each call adds a new track to `opened`, so its length is the number of times that a camera was
  // opened. With `cameras` at 0, the call fails as it does without a camera.
  const getUserMedia = async () => {
    if (cameras === 0) throw new Error('no camera');
    const track = new EventTarget();
    opened.push(track);
    return { getVideoTracks: () => [track] };
  };
  const mediaDevices = Object.assign(new EventTarget(), { getUserMedia });
  vi.stubGlobal('navigator', { mediaDevices });
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  // The elements and the stubs must exist before the import, because the page looks them up and
  // opens the camera while its module loads.
  document.body.innerHTML = '<video id="camera"></video><p id="unavailable" hidden></p>';
  const isShown = () => !document.querySelector('video')?.hidden && document.querySelector('p')?.hidden;
  await import('./index');
  await wait(0);

  opened[0]?.dispatchEvent(new Event('ended'));
  await wait(500);
  // A broken camera ends as soon as it is opened. It must not be opened many times a second.
  expect(opened).toHaveLength(1);
  // Completes the pause of 1000 ms, after which the camera is opened a second time.
  await wait(500);
  expect([opened.length, isShown()]).toEqual([2, true]);
  cameras = 0;
  opened[1]?.dispatchEvent(new Event('ended'));
  await wait(1000);
  expect(isShown()).toBe(false);
  cameras = 1;
  // Has an effect only because the video is hidden now. The camera is opened at once, without the
  // pause.
  mediaDevices.dispatchEvent(new Event('devicechange'));
  await wait(0);
  expect(isShown()).toBe(true);
});
