/*
 * Draws the bottom of a note form: the refusal message, if there is one, and below it the buttons
 * for cancelling and saving. The retry link and the save button call the same `onSubmit`. The
 * component keeps no state, so `phase` from the parent decides the alert colour, the retry link
 * and the busy button.
 */
import { Alert, Button } from '@mantine/core';
import controls from '../../foundation/controls/controls.module.css';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';
import type { SubmitPhase } from '../state/captureState';
import { MakeNoteButton } from './MakeNoteButton';

interface SubmitButtonsProps {
  phase: SubmitPhase;
  /**
   * The value `'title'` hides the retry link after a failure, because sending the unchanged title
   * again wouldn't help.
   */
  reason?: string;
  /** Error message, or null. */
  refusal: string | null;
  isReady: boolean;
  onSubmit: () => void;
  onClose: () => void;
}

export function SubmitButtons({ phase, reason, refusal, isReady, onSubmit, onClose }: SubmitButtonsProps) {
  return (
    <>
      {refusal && (
        <Alert color={phase === 'failed' ? 'red' : 'yellow'} role="alert">
          {refusal}{' '}
          {phase === 'failed' && reason !== 'title' && (
            <button type="button" className={controls.link} onClick={onSubmit}>
              {translator.__('ai_notepad_retry')}
            </button>
          )}
        </Alert>
      )}
      <div className={dialog.buttons}>
        <Button variant="default" onClick={onClose}>
          {translator.__('ai_notepad_cancel')}
        </Button>
        <MakeNoteButton
          label="ai_notepad_save_enhance"
          isReady={isReady}
          isBusy={phase === 'submitting'}
          onClick={onSubmit}
        />
      </div>
    </>
  );
}
