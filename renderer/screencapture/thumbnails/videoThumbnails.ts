/*
 * Fills in missing video thumbnails in the background while the list is shown. A change of the
 * list starts a loop, unless one is already running, and the loop takes the next video from the
 * latest list until none is left. Finished posters stay in memory, so that a reloaded list gets
 * them back without decoding the video again.
 */
import { type Dispatch, type SetStateAction, useEffect, useRef } from 'react';
import type { ScreencaptureNamespace } from '../../../common/bridgeFallbacks';
import { log } from '../../foundation/log/log';
import type { LocalCapture } from '../clips/localCaptures';
import { posterFrameOf } from './posterFrameOf';
import { videoMimeForPath } from './videoMimeForPath';

const TAG = '[Clips/videoThumbnails]';
const LARGEST_READ = 256 * 1024 * 1024;

type Bridge = Pick<ScreencaptureNamespace, 'videoAddress' | 'saveVideoThumbnail'>;

async function makePoster(path: string, bridge: Bridge, isGone: () => boolean): Promise<string | null> {
  const address = await bridge.videoAddress({ path });
  // Checked before the download, so that a video isn't read in full after the component has gone.
  if (!address || isGone()) return null;
  const video = await (await fetch(address)).blob();
  // `slice` is used here to give the blob a MIME type that is derived from the path.
  return posterFrameOf(video.slice(0, video.size, videoMimeForPath(path)));
}

const lacksPoster = ({ thumbnailDataUrl }: LocalCapture) => !thumbnailDataUrl;

/**
 * Creates the missing thumbnails of saved videos, one at a time. Shows them in the list, and sends them to the host,
 * which stores them.
 */
function useVideoThumbnails(
  history: readonly LocalCapture[],
  setHistory: Dispatch<SetStateAction<LocalCapture[]>>,
  bridge: Bridge | undefined,
): void {
  // The loop outlives the render that started it. Through this ref it sees videos that were added
  // later.
  const latest = useRef(history);
  latest.current = history;
  const work = useRef({ attempted: new Set<string>(), posters: new Map<string, string>(), isRunning: false });
  const isGone = useRef(false);

  useEffect(() => {
    // Needed because React's Strict Mode runs the cleanup and then the effect again on the same
    // component.
    isGone.current = false;
    return () => {
      isGone.current = true;
    };
  }, []);

  useEffect(() => {
    const { attempted, posters } = work.current;
    if (!bridge || work.current.isRunning) return;
    const withPosters = (captures: LocalCapture[]) =>
      captures.map((capture) => {
        const thumbnailDataUrl = posters.get(capture.savedPath);
        return thumbnailDataUrl && lacksPoster(capture) ? { ...capture, thumbnailDataUrl } : capture;
      });
    // Handles a list that was loaded again without its thumbnails. Setting the history runs this
    // effect again, which then looks for remaining work.
    if (history.some((capture) => lacksPoster(capture) && posters.has(capture.savedPath))) {
      setHistory(withPosters);
      return;
    }
    const next = () =>
      latest.current.find(
        (capture) => capture.kind === 'video' && lacksPoster(capture) && !attempted.has(capture.savedPath),
      );

    const createThumbnail = async ({ savedPath, sizeBytes }: LocalCapture) => {
      if (sizeBytes > LARGEST_READ) {
        log.info(TAG, 'clip too large to decode a frame from', savedPath);
        return;
      }
      const dataUrl = await makePoster(savedPath, bridge, () => isGone.current);
      if (!dataUrl || isGone.current) return;
      posters.set(savedPath, dataUrl);
      // Shows the poster before it is stored, so it stays visible even if storing fails.
      setHistory(withPosters);
      await bridge.saveVideoThumbnail({ videoPath: savedPath, dataUrl });
      log.info(TAG, 'cached poster frame', savedPath);
    };

    const run = async () => {
      work.current.isRunning = true;
      for (let capture = next(); capture && !isGone.current; capture = next()) {
        // Marked before the work starts, so that a video that fails or is too large isn't picked
        // again, which would make the loop endless.
        attempted.add(capture.savedPath);
        // Catches the failure of a single video, so that the loop goes on to the next.
        await createThumbnail(capture).catch((failure) => log.error(TAG, capture?.savedPath, failure));
      }
      work.current.isRunning = false;
    };
    if (next()) void run();
  }, [history, setHistory, bridge]);
}

export { useVideoThumbnails as videoThumbnails };
