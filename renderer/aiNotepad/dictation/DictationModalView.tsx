/*
 * Shows the form of a voice note: title, status line, transcript and buttons. Everything it
 * displays comes from the `VoiceNote` object, and clicks and edits go back to that object's
 * callbacks, so the phase kept there decides what can be edited and pressed. The form itself only
 * moves the keyboard focus to the transcript when the review begins.
 */
import { Alert, Button, Textarea, TextInput } from '@mantine/core';
import { Mic, MicOff } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { Spinner } from '../../foundation/controls/Spinner';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { FormDialog } from '../../foundation/dialogs/FormDialog';
import { translator } from '../../foundation/text/translator';
import { maxMeetingTitleChars } from '../noteText/noteTitles';
import { dictationElapsedLabel, dictationErrorText } from '../recording/dictationTexts';
import styles from './DictationModal.module.css';
import type { VoiceNote } from './useVoiceNote';

const say = (key: string) => translator.__(key);

/**
 * The elapsed time appears only while recording or paused, the two phases in which a recording is
 * open.
 */
function Status({ phase, seconds }: Pick<VoiceNote, 'phase' | 'seconds'>) {
  const time = <span className={styles.time}>{dictationElapsedLabel(seconds)}</span>;
  switch (phase) {
    case 'preparing':
      return (
        <>
          <Spinner size={16} /> {say('ai_notepad_dictation_preparing')}
        </>
      );
    case 'recording':
      return (
        <>
          <Icon icon={Mic} size={16} fill="currentColor" className={styles.live} />
          {say('ai_notepad_dictation_listening')} {time}
        </>
      );
    case 'paused':
      return (
        <>
          <Icon icon={MicOff} size={16} /> {say('ai_notepad_dictation_paused')} {time}
        </>
      );
    // The hint stays while the note is being saved, so the line doesn't jump when a failed save
    // leads back to the review.
    case 'review':
    case 'submitting':
      return say('ai_notepad_dictation_review_hint');
    // 'idle' and 'error' leave the line empty. The reason for an error is shown in the alert above
    // the title instead.
    default:
      return null;
  }
}

/**
 * The phase picks the buttons, and 'preparing' leaves only Discard. Record is also offered in
 * 'review' and 'error', but steps back to the default style in 'review', where Save is the main
 * button. After an error, Save appears only if some text was transcribed, so that this text can
 * still be kept.
 */
function Buttons({ note }: { note: VoiceNote }) {
  const { phase, transcript } = note;
  const isSaving = phase === 'submitting';
  // `key` is the end of a text key: 'pause' shows the text 'ai_notepad_dictation_pause'.
  const button = (key: string, onClick: () => void) => (
    <Button variant="default" onClick={onSingleClick(onClick)}>
      {say(`ai_notepad_dictation_${key}`)}
    </Button>
  );
  return (
    <div className={dialog.buttons}>
      <Button variant="subtle" color="red" disabled={isSaving} onClick={onSingleClick(note.onDiscard)}>
        {say('ai_notepad_dictation_discard')}
      </Button>
      {(phase === 'idle' || phase === 'error' || phase === 'review') && (
        <Button
          variant={phase === 'review' ? 'default' : 'filled'}
          leftSection={<Icon icon={Mic} size={16} />}
          onClick={onSingleClick(note.onRecord)}
        >
          {say('ai_notepad_dictation_record')}
        </Button>
      )}
      {phase === 'recording' && button('pause', note.onPause)}
      {phase === 'paused' && button('resume', note.onResume)}
      {(phase === 'recording' || phase === 'paused') && (
        <Button onClick={onSingleClick(note.onStop)}>{say('ai_notepad_dictation_stop')}</Button>
      )}
      {(phase === 'review' || isSaving || (phase === 'error' && transcript.trim())) && (
        <Button disabled={!transcript.trim()} loading={isSaving} onClick={onSingleClick(note.onSave)}>
          {say('ai_notepad_dictation_save')}
        </Button>
      )}
    </div>
  );
}

/**
 * Closing the dialog means discarding the note. `hasMuch` is therefore set as soon as the
 * transcript has more than white space; a title alone doesn't count. While saving, the close
 * button is gone and the fields are disabled. The transcript can be edited only in 'paused',
 * 'review' and 'error', because in the other phases new words may still be added to it.
 */
export function DictationModalView({ note }: { note: VoiceNote }) {
  const { phase, errorReason, saveError, transcript, title } = note;
  const text = useRef<HTMLTextAreaElement>(null);
  const isSaving = phase === 'submitting';
  const isInReview = phase === 'review';
  // Depends on the boolean and not on the transcript, so the focus moves once on entering the
  // review and not again with each typed letter.
  useEffect(() => {
    if (isInReview) text.current?.focus();
  }, [isInReview]);
  // Only 'policy_disabled' has its own text; any other code gives the general one. The value is
  // computed without a `saveError` too, but is shown only with one.
  const saveProblem =
    saveError === 'policy_disabled' ? 'ai_notepad_prefs_capture_disabled_admin' : 'ai_notepad_dictation_save_failed';
  return (
    <FormDialog
      opened
      hasMuch={transcript.trim() !== ''}
      onClose={note.onDiscard}
      size="lg"
      closeOnEscape={false}
      withCloseButton={!isSaving}
      title={say('ai_notepad_record_voice_note')}
    >
      <div className={dialog.form}>
        {phase === 'error' && (
          <Alert color="red" role="alert">
            {dictationErrorText(errorReason ?? '')}
          </Alert>
        )}
        {saveError && (
          <Alert color="red" role="alert">
            {say(saveProblem)}
          </Alert>
        )}
        <TextInput
          data-autofocus
          autoComplete="off"
          aria-label={say('ai_notepad_dictation_title_placeholder')}
          placeholder={say('ai_notepad_dictation_title_placeholder')}
          maxLength={maxMeetingTitleChars}
          disabled={isSaving}
          value={title}
          onChange={({ currentTarget }) => note.onTitleChange(currentTarget.value)}
        />
        <div className={styles.status} role="status">
          <Status {...note} />
        </div>
        <Textarea
          ref={text}
          rows={8}
          dir="auto"
          aria-label={say('ai_notepad_record_voice_note')}
          placeholder={say('ai_notepad_dictation_transcript_placeholder')}
          readOnly={!['paused', 'review', 'error'].includes(phase)}
          disabled={isSaving}
          value={transcript}
          onChange={({ currentTarget }) => note.onTranscriptChange(currentTarget.value)}
        />
        <Buttons note={note} />
      </div>
    </FormDialog>
  );
}
