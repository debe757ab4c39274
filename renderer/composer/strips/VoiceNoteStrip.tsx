import { Button } from '@mantine/core';
import { AudioLines, Square } from 'lucide-react';
import { type MouseEvent, type RefObject, useEffect, useRef } from 'react';
import { durationLabel } from '../../chats/wording/durationLabel';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { hasKeptTextFocus } from '../../foundation/inputGuard/keptTextFocus';
import { translator } from '../../foundation/text/translator';
import { AudioPlayer } from '../../media/AudioPlayer';
import type { VoiceNoteState } from '../composerSlice';
import styles from './ComposerStrips.module.css';
import { useRefocusInput } from './useRefocusInput';

interface VoiceNoteStripProps {
  voice: Pick<VoiceNoteState, 'phase' | 'durationMs' | 'error'>;
  previewUrl: string | null;
  /** Where the note will be sent. Null when this is the open chat or thread. */
  place?: string | null;
  onStop: () => void;
  onCancel: () => void;
  onSend: () => void;
}

type PartProps = Omit<VoiceNoteStripProps, 'place'> & { time: React.ReactNode };

/**
 * Moves keyboard focus to `button` when `isReady` becomes true. The click that started or stopped the recording has
 * left the focus in the composer's text.
 */
function useKeysOf(button: RefObject<HTMLButtonElement | null>, isReady: boolean): void {
  useEffect(() => {
    // `document.body` has the focus when the button that was focused before has disappeared.
    if (isReady && (hasKeptTextFocus() || document.activeElement === document.body)) button.current?.focus();
  }, [isReady, button]);
}

function RecordingControls({ voice, time, onStop, onCancel }: PartProps) {
  const isRecording = voice.phase === 'recording';
  const stop = useRef<HTMLButtonElement>(null);
  useKeysOf(stop, isRecording);
  return (
    <>
      <span className={styles.state}>
        <span className={styles.dot} />
        <span role="status">{translator.__(isRecording ? 'chat_voice_recording' : 'chat_voice_starting')}</span>
        {time}
      </span>
      <span className={styles.end}>
        <button type="button" className={controls.link} data-testid="voice-note-cancel" onClick={onCancel}>
          {translator.__('cancel_word')}
        </button>
        <Button
          ref={stop}
          size="xs"
          leftSection={<Icon icon={Square} size={12} fill="currentColor" />}
          disabled={!isRecording}
          data-testid="voice-note-stop"
          onClick={onStop}
        >
          {translator.__('chat_voice_stop')}
        </Button>
      </span>
    </>
  );
}

function RecordedControls({ voice, time, previewUrl, onCancel, onSend }: PartProps) {
  const send = useRef<HTMLButtonElement>(null);
  const isSending = voice.phase === 'sending';
  useKeysOf(send, true);
  // A double click on "Stop" must not also send the note, because "Send" appears in the same place.
  const sendOnce = ({ detail }: MouseEvent) => detail < 2 && onSend();
  return (
    <>
      <span className={styles.state}>
        <Icon icon={AudioLines} size={16} />
        {translator.__('chat_voice_note')}
        {time}
      </span>
      {previewUrl && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset is only for form fields
        <span className={styles.player} role="group" aria-label={translator.__('chat_voice_listen')}>
          <AudioPlayer key={previewUrl} src={previewUrl} durationMs={voice.durationMs} voiceNote />
        </span>
      )}
      <span className={styles.end}>
        <button
          type="button"
          className={controls.link}
          disabled={isSending}
          data-testid="voice-note-discard"
          onClick={onCancel}
        >
          {translator.__('chat_voice_discard')}
        </button>
        <Button ref={send} size="xs" disabled={isSending} data-testid="voice-note-send" onClick={sendOnce}>
          {translator.__(isSending ? 'chat_sending' : 'send_word')}
        </Button>
      </span>
    </>
  );
}

/** Controls of a voice note from the start of the recording until it is sent. */
export function VoiceNoteStrip({ place, ...props }: VoiceNoteStripProps) {
  const { phase, durationMs, error } = props.voice;
  const strip = useRefocusInput();
  if (phase === 'idle') return null;
  const time = (
    <span className={styles.time} data-testid="voice-note-time">
      {durationLabel(durationMs)}
    </span>
  );
  const Controls = phase === 'starting' || phase === 'recording' ? RecordingControls : RecordedControls;
  return (
    <div
      ref={strip}
      className={`${styles.strip} ${phase === 'recording' ? styles.recording : ''}`}
      data-testid="voice-note-bar"
      data-phase={phase}
    >
      {place && (
        <span className={styles.place} title={place}>
          {place}
        </span>
      )}
      <Controls {...props} time={time} />
      {error && (
        <p className={styles.alert} role="alert" data-testid="voice-note-error">
          {error}
        </p>
      )}
    </div>
  );
}
