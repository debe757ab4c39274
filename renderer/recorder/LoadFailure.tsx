import { Alert } from '@mantine/core';
import controls from '../foundation/controls/controls.module.css';
import { useRetryAfterOutage } from '../foundation/session/useRetryAfterOutage';
import { translator } from '../foundation/text/translator';
import { recorderErrorMessage } from './recorderLabels';

interface LoadFailureProps {
  /** Translation key. The text is shown when the server's error has no message. */
  text: string;
  failure?: unknown;
  onRetry: () => void;
}

/** Shown instead of content that couldn't be loaded. */
export function LoadFailure({ text, failure, onRetry }: LoadFailureProps) {
  useRetryAfterOutage(onRetry);
  return (
    <Alert color="yellow" role="alert">
      {recorderErrorMessage(failure) ?? translator.__(text)}{' '}
      <button type="button" className={controls.link} onClick={onRetry}>
        {translator.__('recorder_cloud_retry')}
      </button>
    </Alert>
  );
}
