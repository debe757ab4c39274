/*
 * Checks how screens and windows are listed, chosen and captured, with Electron replaced by a
 * fake. The tests prepare what getSources returns on successive calls, including errors and empty
 * images, and compare the results or the options it was called with. The platform, the displays
 * and the host state are shared between the tests.
 */
import { desktopCapturer, systemPreferences } from 'electron';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { nativeImage } from '../../../desktop/app/nativeImage';
import { hostState } from '../../startup/hostState';
import { BrowserWindow, screen } from '../../testing/fakeElectron';
import { captureArea, captureWindow } from './captureStills';
import { listScreenSources, listWindowSources, resolveScreenSource } from './screenSources';

vi.mock('electron', async () => ({
  ...(await import('../../testing/fakeElectron')),
  desktopCapturer: { getSources: vi.fn() },
  systemPreferences: { getMediaAccessStatus: vi.fn() },
}));

const getSources = vi.mocked(desktopCapturer.getSources);
/**
 * Four bytes for each pixel, all 255, make an opaque white image.
 */
const still = (width: number, height: number) =>
  nativeImage.createFromBitmap(Buffer.alloc(width * height * 4, 255), { width, height });
/**
 * Without a display ID, the source looks like that of a window.
 */
const source = (id: string, name: string, thumbnail = still(16, 9), display_id = '') =>
  ({ id, name, thumbnail, display_id, appIcon: null }) as never;
const empty = nativeImage.createEmpty();

const { platform } = process;
/**
 * process.platform is read-only, so an assignment would not change it.
 */
const runOn = (name: NodeJS.Platform) => Object.defineProperty(process, 'platform', { value: name });
beforeEach(() => {
  // Also removes recorded calls and unused single answers, which would otherwise reach the next
  // test.
  getSources.mockReset();
});
afterEach(() => runOn(platform));

test('the list of screens contains the size and position of their displays', async () => {
  // The expected size of 1600 by 900 comes from the fake display, not from the still of 16 by 9.
  // The second source is missing from the result because its still is empty.
  getSources.mockResolvedValue([source('screen:1:0', 'Main', still(16, 9), '1'), source('screen:9:0', 'Gone', empty)]);
  expect(await listScreenSources()).toEqual([
    {
      id: 'screen:1:0',
      name: 'Main',
      displayId: '1',
      width: 1600,
      height: 900,
      scaleFactor: 1,
      primary: true,
      position: { x: 0, y: 0 },
    },
  ]);
});

test('lists windows, but not parts of the desktop or the capture dialog', async () => {
  const dialog = new BrowserWindow({ alwaysOnTop: true });
  const note = new BrowserWindow({ alwaysOnTop: true });
  // Both windows belong to this app and stay on top, but only this one counts as a note, so only
  // it may be offered.
  hostState.noteWindows = { isNoteWindow: (win: unknown) => win === note } as never;
  // Upper case and spaces must not hide a part of the desktop from the filter, while "Screenplay"
  // must pass although it begins like "Screen 3".
  const names = ['Notes', ' DOCK ', 'Screen 3', 'display 2', 'Window Server', '', 'Screenplay'];
  // Only the first call fails. The last check of this test shows that the second call was made
  // without icons.
  getSources.mockRejectedValueOnce(new Error('a broken icon'));
  const windows = names.map((name, index) => source(`window:${1000 + index}:0`, name));
  const own = [source(`window:${dialog.id}:1`, 'Select Window'), source(`window:${note.id}:1`, 'Note on top')];
  getSources.mockResolvedValue([...windows, ...own]);
  const offered = await listWindowSources();
  expect(offered.map(({ name }) => name)).toEqual(['Notes', 'Screenplay', 'Note on top']);
  expect(offered[0]?.thumbnailDataUrl).toMatch(/^data:image\/png/);
  expect(getSources.mock.calls.map(([options]) => options.fetchWindowIcons)).toEqual([true, false]);
});

test('a screenshot shows the requested display even if its source ID has changed, or the first display if the requested one was removed', async () => {
  // The second source ends in 1, but is requested below with 0 at the end, so it must be found by
  // its middle number. No source has the number 7, so that request gets the first one.
  const sources = [source('screen:1:0', 'Main', still(16, 9), '1'), source('screen:2:1', 'Second', still(20, 10), '2')];
  getSources.mockResolvedValue(sources);
  expect(await resolveScreenSource('screen:2:0')).toBe(sources[1]);
  expect(await resolveScreenSource('screen:7:0')).toBe(sources[0]);
  // The image is 20 by 10 pixels. Horizontally, the selection runs from 18 back to 10. Vertically,
  // it runs from 2 to 102 and is cut off at 10, so both sides are 8 long.
  const selection = { x: 18, y: 2, width: -8, height: 100 };
  expect(await captureArea({ sourceId: 'screen:2:0', selection })).toMatchObject({ width: 8, height: 8 });
});

test('a screenshot of the smaller one of two displays is not enlarged, except if it can’t be taken again', async () => {
  const { displays } = screen;
  const size = { width: 3200, height: 1800 };
  screen.displays = [...displays, { ...displays[0], id: 2, size } as never];
  // This fake returns a still of exactly the requested size, so the size of the result shows which
  // size was asked for.
  getSources.mockImplementation(async ({ thumbnailSize: { width, height } = size }) => [
    source('screen:1:0', 'Main', still(width, height), '1'),
  ]);
  expect((await resolveScreenSource('screen:1:0')).thumbnail.getSize()).toEqual({ width: 1600, height: 900 });
  // The first answer is larger than the display and the second attempt fails, so the large still
  // must be kept.
  getSources.mockResolvedValueOnce([source('screen:1:0', 'Main', still(3200, 1800), '1')]);
  getSources.mockRejectedValueOnce(new Error('busy'));
  expect((await resolveScreenSource('screen:1:0')).thumbnail.getSize()).toEqual(size);
  screen.displays = displays;
});

test('if the screenshot of a display is empty, the app tries again with a smaller one', async () => {
  // The single answer is used up first, and later calls get the one below. That makes the first
  // attempt empty and the next one usable.
  getSources.mockResolvedValueOnce([source('screen:1:0', 'Main', empty, '1')]);
  getSources.mockResolvedValue([source('screen:1:0', 'Main', still(16, 9), '1')]);
  expect((await resolveScreenSource('screen:1:0')).thumbnail.isEmpty()).toBe(false);
  expect(getSources.mock.lastCall?.[0].thumbnailSize).toEqual({ width: 1920, height: 1080 });
  // From here on each attempt gives an empty still, so trying again doesn't help and the call must
  // reject.
  getSources.mockResolvedValue([source('screen:1:0', 'Main', empty, '1')]);
  await expect(resolveScreenSource('screen:1:0')).rejects.toThrow('Screen source is unavailable for capture');
  getSources.mockResolvedValue([]);
  await expect(resolveScreenSource('screen:1:0')).rejects.toThrow('No screen source is available');
});

test('returns empty lists instead of an error when the system denies access to the screen', async () => {
  runOn('darwin');
  vi.mocked(systemPreferences.getMediaAccessStatus).mockReturnValue('denied');
  getSources.mockRejectedValue(new Error('not allowed'));
  expect([await listScreenSources(), await listWindowSources()]).toEqual([[], []]);
  // getSources still fails as before. Only the permission differs, so the same failure must now be
  // reported.
  vi.mocked(systemPreferences.getMediaAccessStatus).mockReturnValue('granted');
  await expect(listWindowSources()).rejects.toThrow('Failed to list window sources. Check Screen Recording permission');
});

test('the error message names the window that could not be captured', async () => {
  // The still is usable, so the window is refused for its name alone. The second ID below isn't in
  // the list at all and gives the other message.
  getSources.mockResolvedValue([source('window:1:0', 'Dock')]);
  await expect(captureWindow({ sourceId: 'window:1:0' })).rejects.toThrow(
    'Window source is not capturable: window:1:0',
  );
  await expect(captureWindow({ sourceId: 'window:2:0' })).rejects.toThrow('Window source not found: window:2:0');
});
