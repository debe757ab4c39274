/*
 * Shows how the download of the transcription model is going, or why it failed. An error takes
 * precedence over progress until the user closes it. After that, the component renders whatever
 * progress text the model has, or nothing. The model comes from the caller, and only the closed
 * error is kept here.
 */
import { Button, Progress } from '@mantine/core';
import { TriangleAlert, X } from 'lucide-react';
import { useState } from 'react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { onSingleClick } from '../../../foundation/controls/onSingleClick';
import { Spinner } from '../../../foundation/controls/Spinner';
import { translator } from '../../../foundation/text/translator';
import type { TranscriptionModel } from '../../state/captureState';
import styles from './ModelDownloadOverlay.module.css';
import { modelFailureText, modelProgressText } from './readinessTexts';

interface ModelDownloadOverlayProps {
  model: TranscriptionModel;
  onRetryDownload: () => void;
}

export function ModelDownloadOverlay({ model, onRetryDownload }: ModelDownloadOverlayProps) {
  const { state, percent, error, retryable } = model;
  const failure = state === 'error' ? error : null;
  /** The error message that the user has closed. It stays hidden until a different error occurs. */
  const [dismissed, setDismissed] = useState<string | null>(null);
  // Setting state while rendering makes React render again at once, and the condition keeps this
  // from looping. A retry that leaves the error state makes `failure` null, which clears the
  // closed message too, so the same error is shown if it occurs again.
  if (dismissed !== null && dismissed !== failure) setDismissed(null);

  if (failure !== null && failure !== dismissed)
    return (
      <div className={styles.failure} role="alert">
        <header>
          <Icon icon={TriangleAlert} size={16} />
          <strong>{translator.__('ai_notepad_model_error_title')}</strong>
          <button
            type="button"
            className={`${controls.iconButton} ${controls.small}`}
            title={translator.__('ai_notepad_dismiss_warning')}
            onClick={() => setDismissed(failure)}
          >
            <Icon icon={X} size={16} />
          </button>
        </header>
        <p>{modelFailureText(failure)}</p>
        {retryable && (
          <Button size="xs" variant="default" onClick={onSingleClick(onRetryDownload)}>
            {translator.__('ai_notepad_model_retry')}
          </Button>
        )}
      </div>
    );

  // Also reached with an error that was closed, so the text may be empty.
  const progress = modelProgressText(model);
  if (!progress) return null;
  return (
    <div className={styles.progress} role="status">
      <Spinner size={16} />
      <span>{progress}</span>
      {state === 'downloading' && <Progress value={percent} size="xs" aria-label={progress} />}
    </div>
  );
}
