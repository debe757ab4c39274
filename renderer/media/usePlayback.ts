import { useContext, useEffect, useEffectEvent, useRef, useState } from 'react';
import { clamp } from '../../common/clamp';
import { OngoingSoundsContext, type SoundOf } from './OngoingSounds';
import { pauseOtherSound } from './pauseOtherSound';

/**
 * A position in seconds beyond the end of any recording. If a file doesn't contain its length, the browser finds it out
 * by seeking to this position.
 */
const PAST_THE_END = 1e101;

const HEARD = ['loadedmetadata', 'durationchange', 'timeupdate', 'pause', 'ended', 'error'] as const;

interface PlaybackOptions {
  durationMs?: number | null;
  soundOf?: SoundOf;
  onRefused?: () => void;
}

function makeAudio(): HTMLAudioElement {
  const audio = new Audio();
  audio.preload = 'metadata';
  return audio;
}

/**
 * Plays an audio file and returns its state. If `durationMs` is known, it is shown instead of the length from the file.
 */
export function usePlayback(src: string, { durationMs, soundOf, onRefused }: PlaybackOptions) {
  const known = typeof durationMs === 'number' && Number.isFinite(durationMs) && durationMs > 0 ? durationMs / 1000 : 0;
  const sounds = useContext(OngoingSoundsContext);
  /** Audio that was already playing when this player was scrolled back into view. */
  const [ongoing] = useState(() => soundOf && sounds?.take(soundOf));
  const [audio] = useState(() => ongoing ?? makeAudio());
  /**
   * Address from which the audio is playing. Kept even if the file gets a new address, because a change would interrupt
   * playback.
   */
  const [begun, setBegun] = useState(ongoing?.getAttribute('src') ?? null);
  const isProbing = useRef(false);
  const [isPlaying, setPlaying] = useState(ongoing !== undefined);
  const [hasFailed, setFailed] = useState(false);
  const [current, setCurrent] = useState(audio.currentTime);
  const [length, setLength] = useState(known || ongoing?.duration || 0);
  useEffect(() => {
    if (known > 0) setLength(known);
  }, [known]);

  const seek = (wanted: number) => {
    if (!Number.isFinite(length) || length <= 0) return;
    const time = clamp(wanted, 0, length);
    audio.currentTime = time;
    setCurrent(time);
  };

  const toggle = async () => {
    if (!audio.paused && !audio.error) {
      audio.pause();
      setPlaying(false);
      return;
    }
    setBegun(begun ?? src);
    setPlaying(true);
    // After an error, for example during an outage, `play` fails until the file is loaded again.
    if (audio.error) audio.load();
    pauseOtherSound(audio);
    await audio.play().catch(() => setPlaying(false));
  };

  const events = {
    loadedmetadata() {
      setFailed(false);
      if (known > 0) return;
      if (Number.isFinite(audio.duration)) {
        setLength(audio.duration);
        return;
      }
      isProbing.current = true;
      audio.currentTime = PAST_THE_END;
    },
    durationchange() {
      if (!Number.isFinite(audio.duration) || audio.duration <= 0) return;
      if (known === 0) setLength(audio.duration);
      if (!isProbing.current) return;
      isProbing.current = false;
      audio.currentTime = 0;
      setCurrent(0);
    },
    timeupdate() {
      if (!isProbing.current) setCurrent(audio.currentTime);
    },
    // Another sound may have paused this one.
    pause: () => setPlaying(false),
    ended() {
      setPlaying(false);
      setBegun(null);
    },
    error() {
      setPlaying(false);
      setBegun(null);
      setFailed(true);
      onRefused?.();
    },
  };
  const hear = useEffectEvent(({ type }: Event) => events[type as (typeof HEARD)[number]]());
  const leave = useEffectEvent(() => {
    if (audio.paused) return;
    if (sounds && soundOf) sounds.keep(soundOf, audio);
    else audio.pause();
  });
  useEffect(() => {
    for (const name of HEARD) audio.addEventListener(name, hear);
    return () => {
      for (const name of HEARD) audio.removeEventListener(name, hear);
      leave();
    };
  }, [audio]);
  const source = begun ?? src;
  useEffect(() => {
    if (audio.getAttribute('src') !== source) audio.src = source;
  }, [audio, source]);

  return { audio, isPlaying, hasFailed, current, length, seek, toggle };
}
