import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { clamp } from '../../common/clamp';
import { editorLog } from '../editorLog';
import { type ClipSegment, frameDuration } from './segments/clipSegments';
import { nextKeptTime } from './segments/clipTime';

const SAME_TIME = 0.01;
/** In seconds. The video player rounds times to microseconds. */
const ROUNDING = 0.00001;

/** Plays the edited video, skipping the removed parts. */
export function useClipPlayback(player: RefObject<HTMLVideoElement | null>, segments: ClipSegment[], duration: number) {
  const [isPlaying, setPlaying] = useState(false);
  const [playhead, setPlayhead] = useState(0);
  const isScrubbing = useRef(false);
  /** Latest requested time. The player seeks to it when its current seek has finished. */
  const wanted = useRef<number | null>(null);
  const start = segments[0]?.start ?? 0;

  const seek = (time: number) => {
    setPlayhead(time);
    if (!player.current) return;
    if (player.current.seeking) wanted.current = time;
    else player.current.currentTime = time;
  };
  const pause = () => player.current?.pause();
  const play = () =>
    player.current?.play().catch((error) => {
      if (error?.name !== 'AbortError') editorLog.warn('[VideoEditor]', 'play() failed', error);
    });

  const follow = useEffectEvent(() => {
    const clip = player.current;
    if (!clip || clip.seeking || isScrubbing.current) return;
    const { currentTime, paused } = clip;
    // An annotation that starts exactly at the playhead would be hidden if the playhead were rounded down.
    setPlayhead((time) => (Math.abs(time - currentTime) < ROUNDING ? time : currentTime));
    if (paused || segments.length === 0) return;
    const next = nextKeptTime(segments, currentTime);
    if (next === null) {
      pause();
      seek(start);
    } else if (next - currentTime > frameDuration()) seek(next);
  });
  useEffect(() => {
    if (!isPlaying) return;
    let frame = 0;
    const step = () => {
      follow();
      frame = requestAnimationFrame(step);
    };
    frame = requestAnimationFrame(step);
    return () => cancelAnimationFrame(frame);
  }, [isPlaying]);

  return {
    isPlaying,
    playhead,
    pause,
    seek: (time: number) => seek(clamp(time, 0, duration || Number.POSITIVE_INFINITY)),
    /**
     * Called with true when a drag on the timeline starts, and with false when it ends. During the drag, the video is
     * paused, and the playhead follows the drag.
     */
    setScrubbing(scrubs: boolean) {
      isScrubbing.current = scrubs;
      if (scrubs) pause();
    },
    toggle() {
      const clip = player.current;
      if (!clip) return;
      if (!clip.paused) return pause();
      const target = nextKeptTime(segments, clip.currentTime) ?? start;
      if (Math.abs(clip.currentTime - target) <= SAME_TIME) return play();
      clip.addEventListener('seeked', play, { once: true });
      seek(target);
    },
    events: {
      onPlay: () => setPlaying(true),
      onPause: () => setPlaying(false),
      onTimeUpdate: () => follow(),
      onSeeked() {
        const { current: time } = wanted;
        wanted.current = null;
        if (time !== null && player.current) player.current.currentTime = time;
      },
      onEnded() {
        pause();
        seek(start);
      },
    },
  };
}
