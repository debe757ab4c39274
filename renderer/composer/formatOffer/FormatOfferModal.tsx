/*
 * Asks the user whether to send a message as written or as formatted by Ask AI. A null `offer`
 * draws nothing, and an offer with a null text shows that Ask AI is still working. Once the text
 * arrives, its preview appears and the button that sends it is enabled. Buttons and closing alike
 * go through `answer`, which reports the choice together with the checkbox.
 */
import { Button, Checkbox } from '@mantine/core';
import { useEffect, useState } from 'react';
import { Spinner } from '../../foundation/controls/Spinner';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';
import type { FormatOffer } from '../composerSlice';
import { AssistMarkdownPreview } from './AssistMarkdownPreview';
import styles from './FormatOfferModal.module.css';
import type { FormatAnswer } from './offerFormatBeforeSend';

interface Props {
  offer: FormatOffer | null;
  onAnswer: (answer: FormatAnswer) => void;
}

export function FormatOfferModal({ offer, onAnswer }: Props) {
  const [dontShowAgain, setDontShowAgain] = useState(false);
  // The proposed text arrives under the token of the open offer. Depending on the token instead of
  // `offer` keeps a tick that the user sets while Ask AI is still working.
  const token = offer?.token;
  // biome-ignore lint/correctness/useExhaustiveDependencies: clears the checkbox for each new offer
  useEffect(() => setDontShowAgain(false), [token]);
  // React needs the same hooks on each render, so this return must stay below them.
  if (!offer) return null;

  const { text } = offer;
  // Closing the dialog counts as `edit`, so a message is sent only by one of the two send buttons.
  // The checkbox is reported with `edit` too.
  const answer = (choice: FormatAnswer['choice']) => onAnswer({ choice, dontShowAgain });
  return (
    <Dialog
      opened
      size="lg"
      onClose={() => answer('edit')}
      title={
        <span id="format-offer-title" className={dialogStyles.title}>
          {translator.__('ask_ai_format_offer_title')}
        </span>
      }
    >
      <p className={styles.lead}>{translator.__('ask_ai_format_offer_lead')}</p>
      {text === null ? (
        <div className={styles.working} role="status">
          <Spinner size={16} />
          {translator.__('ask_ai_format_offer_working')}
        </div>
      ) : (
        <AssistMarkdownPreview text={text} testId="format-offer-preview" />
      )}
      <Checkbox
        id="format-offer-dont-show-again"
        className={dialogStyles.field}
        label={translator.__('dont_show_again')}
        checked={dontShowAgain}
        onChange={(event) => setDontShowAgain(event.currentTarget.checked)}
      />
      <div className={dialogStyles.buttons}>
        <Button variant="default" data-testid="format-offer-edit" onClick={() => answer('edit')}>
          {translator.__('chat_keep_editing')}
        </Button>
        <Button variant="default" data-autofocus data-testid="format-offer-original" onClick={() => answer('original')}>
          {translator.__('ask_ai_format_offer_send_original')}
        </Button>
        <Button disabled={text === null} data-testid="format-offer-formatted" onClick={() => answer('formatted')}>
          {translator.__('ask_ai_format_offer_send_formatted')}
        </Button>
      </div>
    </Dialog>
  );
}
