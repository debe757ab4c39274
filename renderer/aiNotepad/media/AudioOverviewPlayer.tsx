/*
 * Shows the audio overview of the note on screen, from generation to playback.
 * `ShownNoteAudioOverview` reads that note's values from the store, `AudioOverviewPlayer` chooses
 * what to show by `status`, and `ReadyOverview` exists only while there is a URL to play.
 * `playNonce` is handed down through them as a request to play, which takes effect only if it
 * changes while `ReadyOverview` is mounted.
 */
import { Button } from '@mantine/core';
import { Headphones } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import {
  selectAudioOverviewDuration,
  selectAudioOverviewError,
  selectAudioOverviewStatus,
  selectAudioOverviewUrl,
} from '../selectors/contentSelectors';
import { selectShownMeeting } from '../selectors/meetingSelectors';
import { generateAudioOverview } from './audioOverview';
import styles from './media.module.css';
import { SoundControls } from './SoundControls';
import { useSound } from './useSound';

interface AudioOverviewPlayerProps {
  status: string;
  url?: string;
  /** Seconds. */
  duration?: number;
  /**
   * If this is empty or missing, a general message is shown instead.
   */
  error?: string;
  onGenerate: () => void;
  /** Starts playing each time this number increases. */
  playNonce?: number;
}

function ReadyOverview({ url, duration, playNonce }: { url: string; duration?: number; playNonce: number }) {
  const sound = useSound({ url, knownLength: duration });
  // Starts at the current number, so mounting alone doesn't play: mounted with 3, the player stays
  // silent until 4 arrives.
  const heard = useRef(playNonce);
  // Shared by the controls and the effect, so that both ways of starting are reported.
  function play(): void {
    trackAnalyticsEvent({ event: 'audio_overview_played' });
    sound.play();
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: plays once for each request
  useEffect(() => {
    if (heard.current === playNonce || sound.hasFailed) return;
    // Recorded before playing, so that another run of the effect with the same number does
    // nothing.
    heard.current = playNonce;
    play();
  }, [playNonce]);
  // Comes after the hooks, which must run in the same order on each render. The message replaces
  // both the audio element and its controls.
  if (sound.hasFailed) return <span role="alert">{translator.__('ai_notepad_audio_unavailable')}</span>;
  return (
    <div className={styles.controls}>
      <audio {...sound.elementProps}>
        <track kind="captions" label={translator.__('ai_notepad_captions')} default />
      </audio>
      <SoundControls sound={sound} name="audio_overview" step={1} onSeek={sound.seek} onPlay={play} />
    </div>
  );
}

function AudioOverviewPlayer(props: AudioOverviewPlayerProps) {
  const { status, url, duration, error, onGenerate, playNonce = 0 } = props;
  if (status === 'idle') return null;
  // At most one of the status branches below applies. `ready` also needs a URL; without one, only
  // the heading appears.
  return (
    <section
      className={styles.overview}
      aria-label={translator.__('ai_notepad_audio_overview_player_label')}
      data-testid="notepad-audio-overview"
    >
      <h3 className={styles.head}>
        <Icon icon={Headphones} size={16} />
        {translator.__('ai_notepad_audio_overview_label')}
      </h3>
      {status === 'ready' && url && <ReadyOverview url={url} duration={duration} playNonce={playNonce} />}
      {status === 'generating' && (
        <span className={styles.notice} role="status">
          <Spinner size={14} />
          {translator.__('ai_notepad_audio_overview_generating_action')}
        </span>
      )}
      {status === 'error' && (
        <span className={styles.notice} role="alert">
          {error || translator.__('ai_notepad_audio_overview_failed')}
          <Button size="xs" variant="default" onClick={onGenerate}>
            {translator.__('ai_notepad_audio_overview_retry')}
          </Button>
        </span>
      )}
    </section>
  );
}

export function ShownNoteAudioOverview({ playNonce }: { playNonce: number }) {
  const dispatch: AppDispatch = useDispatch();
  // Undefined while no note is shown. The selectors below run even then, because hooks can't come
  // after a conditional return.
  const id = useSelector((state: RootState) => selectShownMeeting(state)?.id);
  const status = useSelector((state: RootState) => selectAudioOverviewStatus(state, id));
  const url = useSelector((state: RootState) => selectAudioOverviewUrl(state, id));
  const duration = useSelector((state: RootState) => selectAudioOverviewDuration(state, id));
  const error = useSelector((state: RootState) => selectAudioOverviewError(state, id));
  if (id === undefined) return null;
  // The key remounts the player for another note, so its sound and `heard` start afresh: after
  // request 2 for one note, the next note begins with `heard` at 2 and stays silent.
  return (
    <AudioOverviewPlayer
      key={String(id)}
      status={status}
      url={url}
      duration={duration}
      error={error}
      playNonce={playNonce}
      onGenerate={() => void dispatch(generateAudioOverview(String(id)))}
    />
  );
}
