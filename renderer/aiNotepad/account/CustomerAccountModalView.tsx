/*
 * Draws the dialog for linking, changing or unlinking a note's customer account, with all state
 * and actions coming in as props. The permissions to link and to unlink are applied separately, so
 * a user may see the account list, the unlink button, both or neither. While a change is running,
 * the buttons are disabled and the dialog refuses to close.
 */
import { Button } from '@mantine/core';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { ReturnFocus } from '../../foundation/controls/ReturnFocus';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { CrmAccount } from '../records/accountRecords';
import { AccountChoice, type AccountChoiceProps, accountLabel, sameAccount } from './AccountChoice';
import styles from './account.module.css';

/**
 * Includes the props of the account list, so that the view can pass its own props on to it and add
 * just the link's id and mark.
 */
interface CustomerAccountModalViewProps extends AccountChoiceProps {
  isOpen: boolean;
  linkedAccount: CrmAccount | null;
  canLink: boolean;
  canUnlink: boolean;
  confirmingUnlink: boolean;
  onLink: () => void;
  onRequestUnlink: () => void;
  onConfirmUnlink: () => void;
  onCancelUnlink: () => void;
  onClose: () => void;
}

/**
 * The narrowed type demands an account, which the caller ensures by checking for one first. The
 * question needs its name.
 */
function Unlink(props: CustomerAccountModalViewProps & { linkedAccount: CrmAccount }) {
  const { linkedAccount, busy, confirmingUnlink, onRequestUnlink, onConfirmUnlink, onCancelUnlink } = props;
  // The first click merely asks for confirmation. The question then takes the button's place, and
  // its red button does the unlinking.
  if (!confirmingUnlink)
    return (
      <Button variant="default" disabled={busy} onClick={onSingleClick(onRequestUnlink)}>
        {translator.__('ai_notepad_account_unlink')}
      </Button>
    );
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for form fields, but this is a question with buttons
    <div role="group" className={styles.unlink} aria-label={translator.__('ai_notepad_account_unlink')}>
      <span>{translateFormat('ai_notepad_account_unlink_confirm', { name: accountLabel(linkedAccount) })}</span>
      <Button size="xs" color="red" disabled={busy} onClick={onSingleClick(onConfirmUnlink)}>
        {translator.__('ai_notepad_account_unlink')}
      </Button>
      <Button size="xs" variant="default" disabled={busy} onClick={onSingleClick(onCancelUnlink)}>
        {translator.__('ai_notepad_cancel')}
      </Button>
    </div>
  );
}

export function CustomerAccountModalView(props: CustomerAccountModalViewProps) {
  const { isOpen, linkedAccount, canLink, canUnlink, selectedId, busy, confirmingUnlink, onLink, onClose } = props;
  // False when nothing is selected, since a missing id equals nothing. That is why the link button
  // also checks for a null selection. With account 3 both linked and selected this is true, and
  // the button is disabled because there is nothing to change.
  const isUnchanged = sameAccount(selectedId, linkedAccount?.id);
  // The close button is disabled while busy, and onClose checks again because a dialog can be
  // closed in other ways, such as with Escape. The link button shows its spinner unless an unlink
  // is being confirmed, so progress does not appear on the wrong button. Without the right to
  // link, the plain button reads as closing, not cancelling.
  return (
    <Dialog
      opened={isOpen}
      title={translator.__('ai_notepad_customer_account')}
      closeButtonProps={{ disabled: busy }}
      onClose={() => !busy && onClose()}
    >
      <ReturnFocus />
      <p className={styles.intro}>
        {linkedAccount ? (
          <>
            {translator.__('ai_notepad_account_linked_to')} <strong dir="auto">{accountLabel(linkedAccount)}</strong>
          </>
        ) : (
          translator.__('ai_notepad_account_not_linked')
        )}
      </p>
      {canLink && <AccountChoice {...props} linkedId={linkedAccount?.id} linkedMark="current" />}
      <div className={`${dialog.buttons} ${styles.foot}`}>
        {canUnlink && linkedAccount && <Unlink {...props} linkedAccount={linkedAccount} />}
        <div className={styles.choosing}>
          <Button variant="default" disabled={busy} onClick={onClose}>
            {translator.__(canLink ? 'ai_notepad_cancel' : 'ai_notepad_account_close')}
          </Button>
          {canLink && (
            <Button
              loading={busy && !confirmingUnlink}
              disabled={busy || selectedId === null || isUnchanged}
              onClick={onLink}
            >
              {translator.__(linkedAccount ? 'ai_notepad_account_change' : 'ai_notepad_account_link')}
            </Button>
          )}
        </div>
      </div>
    </Dialog>
  );
}
