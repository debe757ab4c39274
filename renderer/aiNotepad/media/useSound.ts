import { type SyntheticEvent, useRef, useState } from 'react';

type AudioEvent = SyntheticEvent<HTMLAudioElement>;

const isLength = (seconds: number) => Number.isFinite(seconds) && seconds > 0;

interface SoundOptions {
  url: string | null | undefined;
  /** In seconds, until the file itself tells it. */
  knownLength?: number | null;
  onTime?: (seconds: number) => void;
}

/** An audio element with what it does: its length, and how far it is. */
export function useSound({ url, knownLength, onTime }: SoundOptions) {
  const audio = useRef<HTMLAudioElement>(null);
  /** Addresses are renewed now and then, which must not interrupt who is listening. */
  const [begun, setBegun] = useState<string | null>(null);
  const resumeAt = useRef<{ time: number; isPlaying: boolean } | null>(null);
  const [failedSource, setFailedSource] = useState<string | null>(null);
  const [isPlaying, setPlaying] = useState(false);
  const [isMuted, setMuted] = useState(false);
  const [position, setPosition] = useState(0);
  const [ownLength, setOwnLength] = useState(0);
  const source = begun ?? url ?? undefined;

  function reach(seconds: number): void {
    setPosition(seconds);
    onTime?.(seconds);
  }
  function takeLength({ currentTarget: { duration } }: AudioEvent): void {
    if (isLength(duration)) setOwnLength(duration);
  }

  const elementProps = {
    ref: audio,
    src: source,
    preload: 'metadata',
    muted: isMuted,
    onDurationChange: takeLength,
    onLoadedMetadata(event: AudioEvent) {
      takeLength(event);
      const resumed = resumeAt.current;
      resumeAt.current = null;
      if (!resumed) return;
      event.currentTarget.currentTime = resumed.time;
      if (resumed.isPlaying) void event.currentTarget.play().catch(() => undefined);
    },
    onTimeUpdate: ({ currentTarget }: AudioEvent) => {
      if (!resumeAt.current) reach(currentTarget.currentTime);
    },
    onPlay() {
      setBegun(source ?? null);
      setPlaying(true);
    },
    onPause: () => setPlaying(false),
    onEnded({ currentTarget: { duration, currentTime } }: AudioEvent) {
      const end = isLength(duration) ? duration : currentTime;
      setPlaying(false);
      setOwnLength(end);
      reach(end);
    },
    onError() {
      if (!source) return;
      // The address has run out. There is a fresh one, or one may come.
      const isRenewed = Boolean(url && url !== source);
      resumeAt.current = { time: position, isPlaying: isPlaying && isRenewed };
      // A player that has failed fires no pause event.
      setPlaying(false);
      setBegun(null);
      if (!isRenewed) setFailedSource(source);
    },
  } as const;

  return {
    elementProps,
    isPlaying,
    isMuted,
    position,
    length: ownLength || knownLength || 0,
    hasFailed: source !== undefined && failedSource === source,
    /** Another try with the same address, or with the one that comes. */
    forgetFailure() {
      setBegun(null);
      setFailedSource(null);
    },
    showPosition: setPosition,
    seek(seconds: number) {
      if (audio.current) audio.current.currentTime = seconds;
      setPosition(seconds);
    },
    play: () => void audio.current?.play().catch(() => undefined),
    pause: () => audio.current?.pause(),
    toggleMuted: () => setMuted(!isMuted),
  };
}
