/*
 * Shows an error message in the panel, with a retry button and a close button that appear only
 * when the caller passes their handlers.
 */
import { Alert, Button } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import styles from './AskAiPanel.module.css';

interface PanelAlertProps {
  /**
   * A translation key, not finished text. It is translated when the alert is rendered.
   */
  text: string;
  /**
   * Has an effect only together with `onRetry`.
   */
  retryDisabled?: boolean;
  onRetry?: () => void;
  onClose?: () => void;
}

export const PanelAlert = ({ text, retryDisabled, onRetry, onClose }: PanelAlertProps) => (
  <Alert
    color="red"
    role="alert"
    className={styles.alert}
    withCloseButton={onClose !== undefined}
    closeButtonLabel={translator.__('close_word')}
    onClose={onClose}
  >
    <span>{translator.__(text)}</span>
    {onRetry && (
      <Button size="xs" variant="default" disabled={retryDisabled} onClick={onRetry}>
        {translator.__('ask_ai_retry')}
      </Button>
    )}
  </Alert>
);
