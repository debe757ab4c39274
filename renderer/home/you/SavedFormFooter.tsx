/*
 * Renders the end of a dialog form: the error, if there is one, above a cancel and a submit
 * button. The submit button has no click handler, so the footer must sit inside the form whose
 * submit handler sends it.
 */
import { Alert, Button } from '@mantine/core';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';

interface SavedFormFooterProps {
  error: string | null;
  isReady: boolean;
  sendLabel: string;
  onCancel: () => void;
}

export const SavedFormFooter = ({ error, isReady, sendLabel, onCancel }: SavedFormFooterProps) => (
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
