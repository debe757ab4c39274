/*
 * Opens a stream of a window or screen region, waits for the user to start, and then feeds video
 * frames to the stitcher until a stop or cancel command arrives. Commands collect in one set,
 * which is consulted while waiting, between frames and after the picture is encoded. Each frame is
 * read, matched and painted before the next one is read. Stopping gives an image and cancelling
 * gives null, and both paths, like errors, go through the same cleanup.
 */
import type {
  Area,
  CapturedImage,
  ScreenSourceInfo,
  ScrollCaptureRequest,
  ScrollCommand,
  ScrollStatus,
} from '../../../common/captureRecords';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { sleep } from '../../foundation/utils/timing';
import { hasArea, type Size } from '../captureSizes';
import { windowCaptureConstraints } from '../context/captureSources';
import { desktopConstraints, exactSize } from '../engine/desktopStream';
import { type MediaRuntime, mediaRuntime } from '../engine/mediaRuntime';
import { playStream } from './playStream';
import { ScrollImage } from './ScrollImage';
import { ScrollStitcher, type StitchResult } from './ScrollStitcher';
import { maxStitchedHeight, viewRectangle } from './scrollView';

export interface ScrollTexts {
  labels: ScrollCaptureRequest['labels'];
  ready: string;
  scrolling: string;
  tooFast: string;
  full: string;
  finishing: string;
  height: (rows: number) => string;
}

export type ScrollTarget =
  | { kind: 'window'; sourceId: string; scaleFactor?: number; maxSize?: Size }
  | { kind: 'region'; listScreens: () => Promise<ScreenSourceInfo[]> };

interface ScrollCapture {
  target: ScrollTarget;
  texts: ScrollTexts;
  hideAppWindow?: boolean;
}

const FIRST_FRAME_MS = 4000;
const PAUSE_MS = 8;
const SCROLL_BAR_POINTS = 17;

/**
 * Commands are never removed from `given`, so one that arrives while nobody is waiting still
 * counts later.
 */
class Commands {
  readonly given = new Set<ScrollCommand>();
  #wake = () => {};

  take(command: ScrollCommand): void {
    this.given.add(command);
    this.#wake();
  }

  /**
   * Resolves at the next command of any kind, not at an earlier one, so callers must check `given`
   * first. Only the latest waiter is woken.
   */
  next(): Promise<void> {
    return new Promise((resolve) => {
      this.#wake = resolve;
    });
  }
}

interface Source {
  constraints: MediaStreamConstraints;
  scaleFactor: number;
  /**
   * Finds the captured area within the video, whose real size is known only once the stream plays.
   */
  viewOf: (frame: Size) => Area;
}

async function findSource(target: ScrollTarget, area: (Area & { displayId: string }) | null): Promise<Source> {
  if (target.kind === 'window') {
    const { sourceId, maxSize, scaleFactor } = target;
    const viewOf = ({ width, height }: Size) => ({ x: 0, y: 0, width, height });
    return { constraints: windowCaptureConstraints(sourceId, maxSize), scaleFactor: scaleFactor || 1, viewOf };
  }
  const screen = area && (await target.listScreens()).find(({ displayId }) => displayId === area.displayId);
  if (!screen) throw new Error('The display the region was drawn on could not be found');
  // Without a known screen size, the stream is only limited to an upper bound.
  const size = hasArea(screen) ? exactSize(screen) : { maxWidth: 7680, maxHeight: 4320 };
  return {
    constraints: desktopConstraints(screen.id, size),
    scaleFactor: screen.scaleFactor || 1,
    viewOf: (frame) => viewRectangle(frame, area, screen),
  };
}

/** Returns a function that sends the capture's status to the control bar whenever the status changes. */
function createReporter({ texts }: ScrollCapture) {
  let sent = '';
  return (kind: StitchResult['kind'], height: number) => {
    const status: ScrollStatus & { warning?: true } =
      kind === 'too-fast'
        ? { phase: 'capturing', text: texts.tooFast, warning: true }
        : { phase: 'capturing', text: kind === 'full' ? texts.full : texts.scrolling, detail: texts.height(height) };
    const text = JSON.stringify(status);
    // Skips a status equal to the last one sent, because the frame loop reports after each frame,
    // with a pause of only 8 ms.
    if (text !== sent) platform.screencapture.sendScrollCaptureStatus(status);
    sent = text;
  };
}

/** Combines frames while the user scrolls. Null when they cancel. */
async function stitch(capture: ScrollCapture, video: HTMLVideoElement, source: Source, { given }: Commands) {
  const view = source.viewOf({ width: video.videoWidth, height: video.videoHeight });
  const maxHeight = maxStitchedHeight(view.width);
  // Converts the bar's width to video pixels: at a scale factor of 2, 17 points become 34 pixels.
  const stitcher = new ScrollStitcher({ maxHeight, scrollBarWidth: SCROLL_BAR_POINTS * source.scaleFactor });
  const scrollImage = new ScrollImage(view, maxHeight);
  const report = createReporter(capture);
  const counts = { moved: 0, still: 0, 'too-fast': 0, full: 0 };
  for (let last = false; !last; ) {
    // Read before the frame is taken, so that after a stop exactly one more frame is added, as the
    // last. A stop that arrives during the pause is therefore seen in the next pass.
    last = given.has('stop');
    const { kind, paint } = stitcher.add(scrollImage.readFrame(video), { last });
    // Must happen before the next `readFrame`, which overwrites the canvas that the strips are
    // copied from.
    for (const strip of paint) scrollImage.paint(strip);
    counts[kind]++;
    report(kind, stitcher.height());
    if (!last) await sleep(PAUSE_MS);
    // Checked after `last`, so a cancel wins even if a stop was given too.
    if (given.has('cancel')) return null;
  }
  const height = stitcher.height();
  log.info('[Clips] scrolling capture stopped', { width: view.width, height, view: view.height, ...counts });
  return { scrollImage, width: view.width, height };
}

/**
 * Can run twice for the same stream, because stopping a stopped track has no effect. Accepts
 * undefined for a capture that fails before its stream opens.
 */
const endStream = (stream: MediaStream | undefined) => {
  for (const track of stream?.getTracks() ?? []) track.stop();
};

/** Takes one tall screenshot of a window or area while the user scrolls down. Null when they cancel. */
export async function runPageScrollCapture(
  capture: ScrollCapture,
  media: MediaRuntime = mediaRuntime,
): Promise<CapturedImage | null> {
  const { target, texts, hideAppWindow } = capture;
  const host = platform.screencapture;
  const commands = new Commands();
  const { given } = commands;
  // Subscribes before the host begins, so that commands given while the stream is still opening
  // are kept.
  const unsubscribe = host.onScrollCaptureCommand((command) => commands.take(command));
  let isOpen = false;
  let stream: MediaStream | undefined;
  let image: CapturedImage | null = null;
  try {
    const begun = await host.beginScrollCapture({
      target: target.kind,
      ...(target.kind === 'window' && { sourceId: target.sourceId }),
      ...(hideAppWindow && { hideAppWindow }),
      labels: texts.labels,
      status: { phase: 'ready', text: texts.ready },
    });
    // `isOpen` is still false here, so the cleanup doesn't end a capture that never began.
    if (!begun) return null;
    isOpen = true;
    const source = await findSource(target, begun.area ?? null);
    stream = await media.openStream(source.constraints);
    // If the captured window closes, the capture ends and keeps the part of the image that is already complete.
    stream.getVideoTracks()[0]?.addEventListener('ended', () => commands.take('stop'));
    const video = await playStream(stream, FIRST_FRAME_MS, {
      late: 'Timed out waiting for the first frame to scroll-capture',
    });
    // Doesn't wait if the user has already started or cancelled during loading. Otherwise the end
    // of the video track also wakes it, through the stop command.
    if (!given.has('start') && !given.has('cancel')) await commands.next();
    if (!given.has('start') && given.has('stop')) throw new Error('The window was closed before the capture began');
    const result = given.has('cancel') ? null : await stitch(capture, video, source, commands);
    video.srcObject = null;
    if (!result) return null;
    // Ends the stream before the PNG is encoded, as no more frames are needed.
    endStream(stream);
    host.sendScrollCaptureStatus({ phase: 'finishing', text: texts.finishing });
    const { scrollImage, width, height } = result;
    const dataUrl = await scrollImage.toDataUrl(height);
    // A cancel during encoding discards the picture. `image` stays null, so the host is told that
    // the capture didn't finish.
    if (given.has('cancel')) return null;
    image = { dataUrl, width, height, capturedAt: new Date().toISOString(), scaleFactor: source.scaleFactor };
    return image;
  } finally {
    unsubscribe();
    endStream(stream);
    if (isOpen) await host.endScrollCapture({ finished: image !== null });
  }
}
