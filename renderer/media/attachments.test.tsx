// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { KV } from '../foundation/KV';
import { AppNav } from '../foundation/session/AppNav';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import { AudioPlayer } from './AudioPlayer';
import { downloadAttachment } from './downloadAttachment';
import { formatPlaybackTime } from './formatPlaybackTime';
import { MultimediaMsgContainer } from './MultimediaMsgContainer';
import { mediaBoxSize } from './mediaBoxSize';
import { OngoingSounds, OngoingSoundsContext } from './OngoingSounds';
import { setMediaCacheData } from './setMediaCacheData';

/**
 * Records the messages to the chat history worker, which is asked to load images.
 */
const asked = vi.fn();

beforeEach(() => {
  asked.mockClear();
  KV.chatHistoryWorker = { postMessage: asked } as never;
  // All tests share one store. Two of them use the key "image:3" and expect a new request, so no
  // cached image may remain from the test before.
  store.dispatch({ type: 'navigation/resetStates' });
  // The PDF test expects this domain in the complete address of the document.
  AppNav.Set('domain', 'acme.example');
});

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * If nothing matches the selector, the click is skipped without an error, and only the
 * expectations after it can reveal that. The async `act` lets React finish its updates first.
 */
const click = (selector: string) => act(async () => find(selector)?.click());

/**
 * The original and the copy have different addresses, so the tests can tell which one was
 * requested.
 */
const image = {
  id: 'm',
  fileId: 3,
  name: 'tent.heic',
  contentType: 'image/heic',
  downloadUrl: 'https://files.example/original',
  storageUrl: 'https://files.example/copy',
  widthPx: 4000,
  heightPx: 1000,
};

it('loads the converted copy of a HEIC image only once, and shows the same copy in the image viewer', async () => {
  const draw = pageForTest();
  await draw(<MultimediaMsgContainer {...image} />);
  // Compares the whole list of calls, so a second request would fail the test too.
  expect(asked.mock.calls).toEqual([
    [expect.objectContaining({ payload: expect.objectContaining({ key: 'image:3', url: image.storageUrl }) })],
  ]);
  // The width is reduced from 4000 to 478 pixels, and the height by the same factor: 1000 × 478 /
  // 4000 = 119.5, rounded to 120.
  expect(find('[style*="aspect-ratio"]')?.style.aspectRatio).toBe('478 / 120');

  // Plays the part of the worker, which isn't running here, by storing the loaded image under the
  // requested key.
  await act(async () => void store.dispatch(setMediaCacheData({ key: 'image:3', value: 'blob:1' })));
  expect(find('img[alt="tent.heic"]')?.getAttribute('src')).toBe('blob:1');
  await click('button[title="tent.heic"]');
  // The viewer gets the same cache key and so needs no second request, but the download still
  // leads to the original HEIC file.
  expect(store.getState().modals.imageViewerModal).toMatchObject({
    imageFilePreviewUrl: image.storageUrl,
    imageCacheKey: 'image:3',
    downloadFile: { downloadUrl: image.downloadUrl },
  });
});

it('shows an error when an image can’t be loaded, and does not request it again', async () => {
  await pageForTest()(<MultimediaMsgContainer {...image} />);
  await act(async () => void store.dispatch(setMediaCacheData({ key: 'image:3', value: '' })));
  expect(document.body.textContent).toContain("This image can't be shown.");
  // Drawing the error must not start another request, or a broken image would be requested again
  // and again.
  expect(asked).toHaveBeenCalledTimes(1);
});

/**
 * The content type says nothing about PDF and the extension is in capitals, so the file must be
 * recognized by its name, regardless of case.
 */
const pdf = { id: 'm', fileId: 4, name: 'Plan.PDF', contentType: 'application/octet-stream', downloadUrl: 'd' };

// Each row lists the additional props and then the expected address and fallback address in the
// PDF viewer. In the last row, a download is at 5 percent and the click must not open the viewer.
it.each([
  [
    'from the tenant’s API, and from file storage if that fails',
    { apiDocumentPath: '/api/v1/documents/4', streamUrl: 's' },
    ['https://acme.example/api/v1/documents/4', 's'],
  ],
  ['from file storage if the API does not provide it', { streamUrl: 's' }, ['s', '']],
  ['only if it is not being downloaded at the moment', { downloadProgress: 5 }, ['', '']],
])('opens a PDF %s', async (_what, more, expected) => {
  await pageForTest()(<MultimediaMsgContainer {...pdf} {...more} />);
  await click('button');
  const { pdfFileUrl, pdfFileFallbackUrl } = store.getState().modals.pdfViewerModal;
  expect([pdfFileUrl, pdfFileFallbackUrl]).toEqual(expected);
});

it('downloads a file without a preview on click, and cancels a running download', async () => {
  const draw = pageForTest();
  const send = vi.fn();
  KV.api = { ipc: { send } } as never;
  const onDownload = vi.fn();
  const file = { id: 'm', fileId: 5, name: 'a.zip', contentType: 'application/zip', downloadUrl: 'https://f/a.zip' };
  await draw(<MultimediaMsgContainer {...file} onDownload={onDownload} />);
  await click('button');
  expect(onDownload).toHaveBeenCalledTimes(1);
  // `onDownload` is only a mock and starts nothing, so the download is started directly here. Its
  // first message contains the `uuid` that the cancel message must repeat.
  downloadAttachment(file);
  const { uuid } = send.mock.calls[0]?.[1] ?? {};
  // When the chat is loaded again, the address of the file has a new signature. The button must still cancel the
  // running download.
  const renewed = { ...file, downloadUrl: 'https://f/a.zip?X-Amz-Signature=2' };
  await draw(<MultimediaMsgContainer {...renewed} onDownload={onDownload} downloadProgress={30} />);
  await click('[data-testid="attachment-stop-download"]');
  expect(send).toHaveBeenLastCalledWith('downloadCancel', uuid);
});

it('tries all addresses of a video except an unsupported playlist, and shows an error when no address works', async () => {
  // Makes `canPlayLists` return false, so the playlist is left out of the sources.
  vi.spyOn(HTMLMediaElement.prototype, 'canPlayType').mockReturnValue('');
  const video = { id: 'm', fileId: 6, name: 'a.mp4', contentType: 'video/mp4', downloadUrl: 'https://f/a.mp4' };
  await pageForTest()(
    <MultimediaMsgContainer {...video} playbackUrl="https://f/small.mp4" hlsPlaylistUrl="https://f/l" />,
  );
  // The video element is created only after the click on the preview.
  expect(find('video')).toBeNull();
  await click('button');
  const seen: unknown[] = [];
  // Two addresses remain, so there are two turns. The first error moves on to the next address,
  // and the second leaves none, which shows the alert.
  for (let turn = 0; turn < 2; turn += 1) {
    seen.push(find('video')?.getAttribute('src'));
    await act(async () => void find('video')?.dispatchEvent(new Event('error')));
  }
  expect(seen).toEqual(['https://f/small.mp4', 'https://f/a.mp4']);
  expect(find('[role="alert"]')?.textContent).toContain("can't be played");
});

it('shows an error when the browser can play only the sound of a video', async () => {
  const video = { id: 'm', fileId: 6, name: 'a.mov', contentType: 'video/quicktime', downloadUrl: 'https://f/a.mov' };
  await pageForTest()(<MultimediaMsgContainer {...video} />);
  await click('button');
  // In jsdom, a video has a width and height of 0, just as in a browser that can decode only the
  // sound.
  await act(async () => void find('video')?.dispatchEvent(new Event('loadedmetadata')));
  expect(find('[role="alert"]')?.textContent).toContain("can't be played");
});

// Fractions are cut off, so 59.9 doesn't become 1:00. A media element reports NaN before its
// length is known and infinity when the file doesn't state it.
it.each([
  [7, '0:07'],
  [59.9, '0:59'],
  [750, '12:30'],
  [Number.NaN, '0:00'],
  [Number.POSITIVE_INFINITY, '0:00'],
])('formats %s seconds as %s', (seconds, expected) => expect(formatPlaybackTime(seconds)).toBe(expected));

it('finds the length of a recording whose header doesn’t contain it', async () => {
  // Created before the constructor is mocked, so that the test holds the same element as the
  // player.
  const audio = new Audio();
  // Must be a normal function, because it is called with `new` and arrow functions can't be. The
  // returned object replaces the new instance.
  vi.spyOn(globalThis, 'Audio').mockImplementationOnce(function makeIt() {
    return audio;
  });
  await pageForTest()(<AudioPlayer src="a" />);
  const tell = (name: string, duration: number) =>
    act(async () => {
      // `duration` is read-only on media elements, so it is covered by a property of this element.
      // It must be configurable because the test defines it twice.
      Object.defineProperty(audio, 'duration', { value: duration, configurable: true });
      audio.dispatchEvent(new Event(name));
    });
  await tell('loadedmetadata', Number.POSITIVE_INFINITY);
  // Seeking far past the end makes a browser read the file to its end, and so find the real
  // length.
  expect(audio.currentTime).toBeGreaterThan(1e100);
  await tell('durationchange', 65);
  // Once the length is known, the position must be back at 0, or the recording would start at its
  // end. 65 seconds are shown as 1:05.
  expect([audio.currentTime, document.body.textContent]).toEqual([0, expect.stringContaining('0:00 / 1:05')]);
});

it('plays a voice note on the first click, even if it could not be loaded before', async () => {
  const audio = Object.defineProperty(new Audio(), 'error', { value: { code: 4 } });
  vi.spyOn(globalThis, 'Audio').mockImplementationOnce(function makeIt() {
    return audio;
  });
  const load = vi.spyOn(audio, 'load').mockReturnValue();
  const play = vi.spyOn(audio, 'play').mockResolvedValue();
  await pageForTest()(<AudioPlayer src="a" voiceNote />);
  await click('[data-testid="audio-play"]');
  // `load` resets the element and clears its error. If `play` came first, it would be rejected
  // because of the old error.
  expect(load).toHaveBeenCalledBefore(play);
});

it('Space plays a voice note after a click into its seek bar', async () => {
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  await pageForTest()(<AudioPlayer src="a" voiceNote />);
  // React listens at the root of the page, so the event must bubble. If it weren't cancelable,
  // `defaultPrevented` would stay false.
  const space = new KeyboardEvent('keydown', { key: ' ', bubbles: true, cancelable: true });
  await act(async () => find('[data-testid="audio-seek"]')?.dispatchEvent(space));
  expect([play.mock.calls.length, space.defaultPrevented]).toEqual([1, true]);
});

it('pauses a voice note when the user plays another one', async () => {
  // jsdom doesn't play media, so this imitates it: it sets `paused` and sends the event that a
  // player listens to. The inner function needs its own `this`, the element being played or
  // paused.
  const setPaused = (isPaused: boolean) =>
    function change(this: HTMLMediaElement) {
      Object.defineProperty(this, 'paused', { value: isPaused, configurable: true });
      this.dispatchEvent(new Event(isPaused ? 'pause' : 'play'));
      return Promise.resolve();
    };
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(setPaused(false));
  vi.spyOn(HTMLMediaElement.prototype, 'pause').mockImplementation(setPaused(true));
  await pageForTest()([<AudioPlayer key={1} src="a" voiceNote />, <AudioPlayer key={2} src="b" voiceNote />]);
  const buttons = [...document.querySelectorAll<HTMLElement>('[data-testid="audio-play"]')];
  // One `act` for each click, so that the first player is already playing when the second one
  // starts.
  for (const button of buttons) await act(async () => button.click());
  // The first button is back to "Play" although nobody clicked it again.
  expect(buttons.map(({ title }) => title)).toEqual(['Play voice note', 'Pause voice note']);
});

it('keeps playing audio while its message is scrolled out of view, until the user leaves the chat', async () => {
  // `paused` must become false, because `OngoingSounds.take` doesn't return paused audio.
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(async function play(this: HTMLElement) {
    Object.defineProperty(this, 'paused', { value: false, configurable: true });
  });
  const pause = vi.spyOn(HTMLMediaElement.prototype, 'pause').mockReturnValue();
  const draw = pageForTest();
  // Reports every message as existing. Otherwise, `keep` would pause the audio as soon as its
  // player is removed.
  const sounds = new OngoingSounds(() => true);
  const row = <AudioPlayer src="a" soundOf={{ messageId: 'm', fileId: 3 }} />;
  const show = (player: React.ReactNode) => draw(<OngoingSoundsContext value={sounds}>{player}</OngoingSoundsContext>);
  await show(row);
  await click('[data-testid="audio-play"]');
  // Removing the row hands the audio to `sounds`, and showing it again takes the audio back.
  await show(null);
  await show(row);
  // A single `play` and no `pause` prove that the same audio went on, instead of being stopped and
  // started again.
  expect([play.mock.calls.length, pause.mock.calls.length]).toEqual([1, 0]);
  expect(find('[data-testid="audio-play"]')?.title).toBe('Pause recording');
  // The player must be gone before `end` is called, because `end` pauses only the audio that
  // `sounds` is holding.
  await show(null);
  sounds.end();
  expect(pause).toHaveBeenCalledTimes(1);
});

// Without a known size, the largest box is reserved. An image of 200 × 100 fits and isn't
// enlarged. For 600 × 1200, the height limit decides: 300 / 1200 = 0.25, so the width becomes 150.
it('reserves space with the proportions of the image, up to a maximum size', () => {
  expect([mediaBoxSize(), mediaBoxSize(200, 100), mediaBoxSize(600, 1200)]).toEqual([
    { width: 478, height: 300 },
    { width: 200, height: 100 },
    { width: 150, height: 300 },
  ]);
});
