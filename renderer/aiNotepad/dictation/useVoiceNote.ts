import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { useUnfinishedEntry } from '../../composer/unsent/useUnfinishedEntry';
import { log } from '../../foundation/log/log';
import type { AppDispatch } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import { dictationClosed } from '../aiNotepadSlice';
import { FORM, unfinishedVoiceNote } from '../capture/unfinishedNotes';
import { submitVoiceNote } from '../capture/voiceNotes';
import { showNotesList } from '../list/showNotesList';
import { selectDictationAutoStart, selectNotepadPreferences } from '../selectors/captureSelectors';
import { newIdempotencyKey } from '../service/newIdempotencyKey';
import { beginDictation, type Dictation, type DictationPhase, finishDictation } from './composerDictation';

type VoiceNotePhase = 'idle' | 'preparing' | 'recording' | 'paused' | 'review' | 'submitting' | 'error';

const CLOCK_MS = 500;

/** State of a voice note, which the user dictates, corrects and saves. Recording can be continued after a stop. */
export function useVoiceNote() {
  const dispatch: AppDispatch = useDispatch();
  const language = useSelector(selectNotepadPreferences)?.default_language;
  const startsItself = useSelector(selectDictationAutoStart);
  /** The unsaved voice note. It is restored after a restart or a sign-out. */
  const [begun, keep] = useUnfinishedEntry(unfinishedVoiceNote, FORM);
  const [phase, setPhase] = useState<VoiceNotePhase>(begun?.transcript ? 'review' : 'idle');
  /** Why dictation failed. Null if it didn't. */
  const [errorReason, setErrorReason] = useState<string | null>(null);
  const [saveError, setSaveError] = useState<'policy_disabled' | 'network' | null>(null);
  const latest = useRef(begun ?? { title: '', transcript: '', seconds: 0 });
  const [seconds, setSeconds] = useState(latest.current.seconds);
  /** The running dictation. Null once the user has stopped it. */
  const take = useRef<Dictation | null>(null);
  const earlierSeconds = useRef(latest.current.seconds);
  const isPreparing = useRef(false);
  const isGone = useRef(false);
  const hasRecorded = useRef(false);
  /**
   * Content and key of the last request. A retry with the same content uses the same key, so that a lost response
   * doesn't lead to two notes.
   */
  const sent = useRef({ content: '', key: '' });

  const recordedSeconds = () => earlierSeconds.current + (take.current?.getRecordedSeconds() ?? 0);

  function write(fields: { title?: string; transcript?: string }): void {
    latest.current = { ...latest.current, ...fields, seconds: recordedSeconds() };
    keep(latest.current);
  }

  function closeTake(): void {
    earlierSeconds.current = recordedSeconds();
    setSeconds(earlierSeconds.current);
    take.current = null;
  }

  function onPhase(next: DictationPhase): void {
    if (next === 'listening' && !isGone.current) setPhase('recording');
  }

  const onFailed = useEffectEvent((reason: string) => {
    if (isGone.current) return;
    if (take.current) closeTake();
    // If the user pauses a voice note for a long time, the host stops dictation. That isn't an error, because all text
    // has arrived.
    const isForgotten = reason === 'idle-timeout' && phase === 'paused';
    if (!isForgotten) setErrorReason(reason);
    setPhase(isForgotten ? 'review' : 'error');
  });

  async function record(): Promise<void> {
    if (isPreparing.current || take.current) return;
    isPreparing.current = true;
    setErrorReason(null);
    setSaveError(null);
    setPhase('preparing');
    if (!hasRecorded.current) trackAnalyticsEvent({ event: 'capture_started', trigger: 'cta', source: 'voice_note' });
    hasRecorded.current = true;
    // Waits for the last words of a dictation that is still running, here or in a chat.
    await finishDictation();
    isPreparing.current = false;
    if (isGone.current) return;
    take.current = beginDictation({
      language,
      onText(text) {
        const { transcript: before } = latest.current;
        if (!isGone.current) write({ transcript: before ? `${before.trimEnd()} ${text}` : text });
      },
      onPhase,
      onFailed: (reason) => onFailed(reason),
    });
    if (!take.current) setPhase('idle');
  }

  function pause(): void {
    take.current?.pause();
    setPhase('paused');
  }

  function resume(): void {
    take.current?.resume();
    setPhase('recording');
  }

  /** Stops recording. The last words arrive a little later. */
  function stop(): void {
    void take.current?.finish();
    closeTake();
    setPhase('review');
  }

  async function save(): Promise<void> {
    setSaveError(null);
    setPhase('submitting');
    await finishDictation();
    const { transcript: text, title } = latest.current;
    const options = { ...(title.trim() && { title: title.trim() }), durationSec: Math.round(earlierSeconds.current) };
    const content = JSON.stringify([text, options]);
    if (content !== sent.current.content) sent.current = { content, key: newIdempotencyKey() };
    try {
      const result = await dispatch(submitVoiceNote(text, { ...options, idempotencyKey: sent.current.key }));
      if (result.ok) keep(null);
      if (isGone.current) return;
      if (result.ok) {
        dispatch(showNotesList());
        dispatch(dictationClosed());
        return;
      }
      setSaveError(result.reason === 'policy_disabled' ? 'policy_disabled' : 'network');
    } catch (failure) {
      log.error('[DictationModal] save failed unexpectedly:', failure);
      setSaveError('network');
    }
    setPhase('review');
  }

  useEffect(() => {
    if (phase !== 'recording') return;
    const clock = setInterval(() => {
      setSeconds(earlierSeconds.current + (take.current?.getRecordedSeconds() ?? 0));
    }, CLOCK_MS);
    return () => clearInterval(clock);
  }, [phase]);

  const startByItself = useEffectEvent(() => {
    if (startsItself && phase === 'idle') void record();
  });
  useEffect(() => {
    isGone.current = false;
    startByItself();
    return () => {
      isGone.current = true;
      take.current?.cancel();
    };
  }, []);

  return {
    phase,
    errorReason,
    saveError,
    seconds,
    transcript: begun?.transcript ?? '',
    title: begun?.title ?? '',
    onTranscriptChange: (transcript: string) => write({ transcript }),
    onTitleChange: (title: string) => write({ title }),
    onRecord: () => void record(),
    onPause: pause,
    onResume: resume,
    onStop: stop,
    onSave: () => void save(),
    onDiscard: () => {
      keep(null);
      dispatch(dictationClosed());
    },
  };
}

export type VoiceNote = ReturnType<typeof useVoiceNote>;
