/*
 * Ends a form with its error, if there is one, and the buttons to cancel and send.
 */
import { Alert, Button } from '@mantine/core';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';

interface KeptFormEndProps {
  error: string | null;
  isReady: boolean;
  sendLabel: string;
  onCancel: () => void;
}

/**
 * Render this inside a form element: the send button has no click handler and works through the
 * form's submit event.
 */
export const KeptFormEnd = ({ error, isReady, sendLabel, onCancel }: KeptFormEndProps) => (
  <>
    {error && (
      <Alert color="red" role="alert">
        {error}
      </Alert>
    )}
    <div className={dialog.buttons}>
      <Button variant="default" onClick={onCancel}>
        {translator.__('cancel_word')}
      </Button>
      <Button type="submit" disabled={!isReady}>
        {sendLabel}
      </Button>
    </div>
  </>
);
