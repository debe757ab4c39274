import { type SyntheticEvent, useRef, useState } from 'react';
import { pauseOtherSound } from '../../media/pauseOtherSound';

type AudioEvent = SyntheticEvent<HTMLAudioElement>;

const isLength = (seconds: number) => Number.isFinite(seconds) && seconds > 0;

interface SoundOptions {
  url: string | null | undefined;
  /** Seconds. Used until the browser has read the length from the file. */
  knownLength?: number | null;
  onTime?: (seconds: number) => void;
}

export function useSound({ url, knownLength, onTime }: SoundOptions) {
  const audio = useRef<HTMLAudioElement>(null);
  /** URL that is being played. It isn't replaced by a renewed URL, which would interrupt the playback. */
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
    onPlay({ currentTarget }: AudioEvent) {
      pauseOtherSound(currentTarget);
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
      // The URL may have expired. If there is already a new one, playback continues with it.
      const isRenewed = Boolean(url && url !== source);
      resumeAt.current = { time: position, isPlaying: isPlaying && isRenewed };
      // Browsers don't fire a pause event after an error, so the state is reset here.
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
    /** Called when the user retries after an error. Loads the sound again, from the renewed URL if there is one. */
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
