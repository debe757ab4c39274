import { type SyntheticEvent, useEffect, useRef, useState } from 'react';

type AudioEvent = SyntheticEvent<HTMLAudioElement>;

/** Browsers tell the length of a recording without one in its head only after a jump past its end. */
const PAST_THE_END = 1e101;

/** What an audio element does and how far it is. A length that is known wins over the one that the file tells. */
export function usePlayback(src: string, durationMs: number | null | undefined, onRefused?: () => void) {
  const known = typeof durationMs === 'number' && Number.isFinite(durationMs) && durationMs > 0 ? durationMs / 1000 : 0;
  const audio = useRef<HTMLAudioElement>(null);
  /** Storage addresses are renewed now and then, which must not interrupt who is listening. */
  const [begun, setBegun] = useState<string | null>(null);
  const isProbing = useRef(false);
  const [isPlaying, setPlaying] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const [current, setCurrent] = useState(0);
  const [length, setLength] = useState(known);
  useEffect(() => {
    if (known > 0) setLength(known);
  }, [known]);

  const seek = (wanted: number) => {
    if (!audio.current || !Number.isFinite(length) || length <= 0) return;
    const time = Math.min(Math.max(wanted, 0), length);
    audio.current.currentTime = time;
    setCurrent(time);
  };

  const toggle = async () => {
    const element = audio.current;
    if (!element) return;
    if (!element.paused) {
      element.pause();
      setPlaying(false);
      return;
    }
    setBegun(begun ?? src);
    setPlaying(true);
    await element.play().catch(() => setPlaying(false));
  };

  const events = {
    onLoadedMetadata({ currentTarget: element }: AudioEvent) {
      setFailed(false);
      if (known > 0) return;
      if (Number.isFinite(element.duration)) {
        setLength(element.duration);
        return;
      }
      isProbing.current = true;
      element.currentTime = PAST_THE_END;
    },
    onDurationChange({ currentTarget: element }: AudioEvent) {
      if (!Number.isFinite(element.duration) || element.duration <= 0) return;
      if (known === 0) setLength(element.duration);
      if (!isProbing.current) return;
      isProbing.current = false;
      element.currentTime = 0;
      setCurrent(0);
    },
    onTimeUpdate({ currentTarget: element }: AudioEvent) {
      if (!isProbing.current) setCurrent(element.currentTime);
    },
    onEnded() {
      setPlaying(false);
      setBegun(null);
    },
    onError() {
      setPlaying(false);
      setBegun(null);
      setFailed(true);
      onRefused?.();
    },
  };
  return { audio, source: begun ?? src, events, isPlaying, hasFailed, current, length, seek, toggle };
}
