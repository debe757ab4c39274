import { setTimeout as wait } from 'node:timers/promises';
import {
  app,
  BrowserWindow,
  type DesktopCapturerSource,
  type Display,
  desktopCapturer,
  type NativeImage,
  type Size,
  screen,
} from 'electron';
import type { ScreenSourceInfo, WindowSourceInfo } from '../../../common/captureRecords';
import { hostState } from '../../startup/hostState';
import { logPermission, screenPermissionStatus } from '../permissions';

const RETRY_WAIT_MS = 450;
const RETRY_SIZE: Size = { width: 1920, height: 1080 };
const PICKER_STILL_WIDTH = 768;
/** Parts of the desktop that some systems list as windows. */
const desktopParts = ['entire screen', 'screen 1', 'screen 2', 'window server', 'menubar', 'dock'];

const scaleOf = ({ scaleFactor }: Display): number =>
  Number.isFinite(scaleFactor) && scaleFactor > 0 ? scaleFactor : 1;

/**
 * Returns the largest width and the largest height of all displays, in pixels. A screenshot of this size shows each
 * display in full resolution.
 */
function defaultThumbnailSize(): Size {
  const sides = (side: 'width' | 'height') =>
    screen.getAllDisplays().map((display) => Math.round(display.size[side] * scaleOf(display)));
  return { width: Math.max(1, ...sides('width')), height: Math.max(1, ...sides('height')) };
}

function displayPixelSizeOf(display: Display): Size | null {
  const scale = scaleOf(display);
  const size = { width: Math.round(display.size.width * scale), height: Math.round(display.size.height * scale) };
  return size.width > 0 && size.height > 0 ? size : null;
}

export function displayOf(source: DesktopCapturerSource): Display | undefined {
  return screen.getAllDisplays().find(({ id }) => String(id) === source.display_id);
}

export function hasUsableStill({ thumbnail }: { thumbnail?: NativeImage | null }): boolean {
  if (!thumbnail || thumbnail.isEmpty()) return false;
  const { width, height } = thumbnail.getSize();
  return width > 0 && height > 0;
}

export const messageOf = (error: unknown): string =>
  (error instanceof Error && error.message) || 'The system gave no reason why its sources could not be listed.';

const isDenied = (): boolean => ['denied', 'restricted'].includes(screenPermissionStatus());

const runtimeFacts = () => ({
  status: screenPermissionStatus(),
  packaged: app.isPackaged,
  executable: process.execPath,
});

function logHint(): void {
  if (screenPermissionStatus() === 'granted') {
    logPermission('screen permission is granted but capture still failed', {
      hint: 'Quit the application completely and open it again; a development run needs the access for its own shell.',
    });
  } else if (isDenied()) {
    logPermission('tcc screen capture still denied after retry', {
      hint: 'The system keeps its answer until every process has ended: quit them all first. The switch must name the executable of the launch diagnostics.',
    });
  }
}

const listScreensAt = (thumbnailSize: Size): Promise<DesktopCapturerSource[]> =>
  desktopCapturer.getSources({ types: ['screen'], thumbnailSize, fetchWindowIcons: false });

/**
 * Lists the screens. Windows and macOS enlarge the screenshots of smaller displays to the requested size, which blurs
 * them. These screenshots are taken again in the display's own size. If that fails, the enlarged ones are used.
 */
async function listSharpScreens(): Promise<DesktopCapturerSource[]> {
  const sources = await listScreensAt(defaultThumbnailSize());
  return Promise.all(
    sources.map(async (source) => {
      const display = displayOf(source);
      const size = display && displayPixelSizeOf(display);
      if (!size || !hasUsableStill(source) || source.thumbnail.getSize().width <= size.width) return source;
      const sharp = await listScreensAt(size).catch((): DesktopCapturerSource[] => []);
      return sharp.find((each) => each.id === source.id && hasUsableStill(each)) ?? source;
    }),
  );
}

export async function listRawScreenSources(size?: Size): Promise<DesktopCapturerSource[]> {
  const list = () => (size ? listScreensAt(size) : listSharpScreens());
  let sources: DesktopCapturerSource[];
  try {
    sources = await list();
  } catch (firstError) {
    logPermission('first listing of screens failed', {
      message: messageOf(firstError),
      status: screenPermissionStatus(),
    });
    await wait(RETRY_WAIT_MS);
    try {
      sources = await list();
      logPermission('second listing of screens succeeded');
    } catch (error) {
      logPermission('listing screens failed after the retry', { ...runtimeFacts(), message: messageOf(error) });
      logHint();
      throw new Error(
        `Failed to enumerate screen sources (permission status: ${screenPermissionStatus()}). ${messageOf(error)}`,
      );
    }
  }
  if (sources.length === 0) logPermission('no screen was listed', runtimeFacts());
  return sources;
}

/**
 * Lists the open windows. Tries again without their icons if that fails, because on some systems a single bad icon
 * prevents the whole list.
 */
export async function listRawWindowSources(): Promise<DesktopCapturerSource[]> {
  const list = (fetchWindowIcons: boolean) =>
    desktopCapturer.getSources({ types: ['window'], thumbnailSize: defaultThumbnailSize(), fetchWindowIcons });
  try {
    return await list(true).catch(() => list(false));
  } catch (error) {
    logPermission('listing windows failed', { ...runtimeFacts(), message: messageOf(error) });
    if (screenPermissionStatus() === 'granted') logHint();
    throw new Error(
      `Failed to enumerate window sources (permission status: ${screenPermissionStatus()}). ${messageOf(error)}`,
    );
  }
}

/**
 * Returns an empty list if the system denies access to the screen, so that the page can explain this to the user.
 * Throws all other errors.
 */
function orNoneWhenDenied(operation: string, error: unknown): never[] {
  if (!isDenied()) throw error;
  logPermission(`${operation} returning empty (screen capture denied/restricted at OS level)`, {
    status: screenPermissionStatus(),
  });
  return [];
}

function describeScreen(source: DesktopCapturerSource): ScreenSourceInfo {
  const { id, name, display_id: displayId } = source;
  const display = displayOf(source);
  if (!display) return { id, name, displayId };
  const size = displayPixelSizeOf(display);
  const label = display.label?.trim();
  return {
    id,
    name,
    displayId,
    ...(size && { ...size, scaleFactor: scaleOf(display) }),
    ...(label && { label }),
    primary: display.id === screen.getPrimaryDisplay().id,
    position: { x: display.bounds.x, y: display.bounds.y },
  };
}

export async function listScreenSources(): Promise<ScreenSourceInfo[]> {
  // With a given size, the screens are captured only once. Their images aren't shown.
  const listed = listRawScreenSources(defaultThumbnailSize());
  const sources = await listed.catch((error) => orNoneWhenDenied('listScreenSources', error));
  const usable = sources.filter(hasUsableStill);
  return (usable.length > 0 ? usable : sources).map(describeScreen);
}

export function isCapturableWindowName(name: string): boolean {
  const plain = name.trim().toLowerCase();
  return plain !== '' && !desktopParts.includes(plain) && !/^(screen|display) /.test(plain);
}

function dataUrlOf(image: NativeImage | null | undefined, width?: number): string | null {
  try {
    if (!image || image.isEmpty()) return null;
    const shown = width ? image.resize({ width }) : image;
    return shown.isEmpty() ? null : shown.toDataURL();
  } catch {
    return null;
  }
}

export async function listWindowSources(): Promise<WindowSourceInfo[]> {
  const sources = await listRawWindowSources().catch((error) => {
    const failure = `Failed to list window sources. Check Screen Recording permission and relaunch the app. ${messageOf(error)}`;
    return orNoneWhenDenied('listWindowSources', new Error(failure));
  });
  const own = ownFloatingWindows();
  return sources
    .filter(
      ({ id, name, thumbnail }) => isCapturableWindowName(name) && isDrawable(thumbnail) && !own.has(windowPart(id)),
    )
    .map(({ id, name, thumbnail, appIcon }) => ({
      id,
      name,
      appIconDataUrl: dataUrlOf(appIcon),
      thumbnailDataUrl: dataUrlOf(thumbnail, PICKER_STILL_WIDTH),
    }));
}

/**
 * Returns the window number from a source ID such as window:1234:0. The last number isn't compared, because it can
 * differ for the same window.
 */
const windowPart = (sourceId: string): string => sourceId.split(':')[1] ?? '';

/**
 * Returns the numbers of the app's own windows that are always on top, such as the capture dialog. The user can't
 * choose them for a capture.
 */
function ownFloatingWindows(): Set<string> {
  // Note windows aren't in this list, because the user can capture them.
  const floating = BrowserWindow.getAllWindows().filter(
    (win) => win.isAlwaysOnTop() && !hostState.noteWindows?.isNoteWindow(win),
  );
  return new Set(floating.map((win) => windowPart(win.getMediaSourceId())));
}

/**
 * False when the thumbnail has no pixels, because such a window can't be captured. True without a thumbnail, because
 * this is unknown then.
 */
function isDrawable(still: NativeImage | null | undefined): boolean {
  if (!still) return true;
  const { width, height } = still.getSize();
  return width >= 1 && height >= 1;
}

/**
 * Returns the source with this ID. If there is none, returns the source for the same display, or else the first source.
 */
function chooseScreen(sources: DesktopCapturerSource[], id: string, displayId = id.split(':')[1]) {
  return (
    sources.find((source) => source.id === id) ??
    sources.find((source) => displayId && source.display_id === displayId) ??
    sources[0]
  );
}

export async function resolveScreenSource(id: string): Promise<DesktopCapturerSource> {
  const none = () => new Error(`No screen source is available for capture (requested: ${id})`);
  const source = chooseScreen(await listRawScreenSources(), id);
  if (!source) throw none();
  if (hasUsableStill(source)) return source;
  const smaller = chooseScreen(await listRawScreenSources(RETRY_SIZE), source.id, source.display_id);
  if (!smaller) throw none();
  if (!hasUsableStill(smaller)) throw new Error(`Screen source is unavailable for capture: ${id}`);
  return smaller;
}
