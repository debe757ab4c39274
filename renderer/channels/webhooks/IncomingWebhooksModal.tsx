/*
 * Draws the dialog in which a user adds, copies and revokes a channel's webhooks. The webhook data
 * comes in through props and changes leave through callbacks, so only the typed name, the row that
 * asks for confirmation and the focus are handled here. A new webhook's address takes the place of
 * the add form until it is dismissed. The callbacks that add and revoke resolve to a boolean,
 * which decides whether the name is cleared or the focus is moved.
 */
import { Alert, Button, TextInput } from '@mantine/core';
import { type SubmitEvent, useEffect, useRef, useState } from 'react';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { Spinner } from '../../foundation/controls/Spinner';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import dialogStyles from '../dialogs/ChannelDialog.module.css';
import { IncomingWebhookRow } from './IncomingWebhookRow';
import styles from './IncomingWebhooksModal.module.css';
import type { IncomingWebhooksState } from './incomingWebhooksSlice';

/**
 * Takes the dialog's state as it is in the store, without `open`: the modal needs only the
 * channel's name from it.
 */
interface IncomingWebhooksModalProps extends Omit<IncomingWebhooksState, 'open'> {
  channelName: string;
  /**
   * Becomes the maxLength of the name field, so the browser stops typing beyond it.
   */
  nameMax: number;
  /** Resolves to true when the webhook was added. */
  onAdd: (name: string) => Promise<boolean>;
  onCopyUrl: (url: string) => void;
  onDismissUrl: () => void;
  /**
   * Resolves to true when the webhook is gone, which is the sign to move the focus away from its
   * removed row.
   */
  onRevoke: (id: number) => Promise<boolean>;
  onRetry: () => void;
  onClose: () => void;
}

/**
 * The modal renders this panel only while created is set, so the type rules out null and the panel
 * needs no check of its own.
 */
type CreatedProps = Pick<IncomingWebhooksModalProps, 'onCopyUrl' | 'onDismissUrl'> & {
  created: NonNullable<IncomingWebhooksState['created']>;
};

/** Shows the address of a new webhook. It can't be shown again later. */
function Created({ created: { webhook, url }, onCopyUrl, onDismissUrl }: CreatedProps) {
  const copy = useRef<HTMLButtonElement>(null);
  // Runs once, when the panel takes the place of the add form. The focused field has gone with the
  // form, so the copy button gets the focus.
  useEffect(() => copy.current?.focus(), []);
  return (
    <div className={styles.created} role="status" data-testid="webhook-created">
      <strong dir="auto">{fillTemplate('chat_webhooks_created', { name: webhook.name })}</strong>
      <p>{translator.__('chat_webhooks_copy_now')}</p>
      <div className={styles.line}>
        <TextInput
          readOnly
          aria-label={translator.__('chat_webhooks_url')}
          value={url}
          onFocus={({ currentTarget }) => currentTarget.select()}
        />
        <Button ref={copy} onClick={() => onCopyUrl(url)}>
          {translator.__('chat_webhooks_copy')}
        </Button>
        <Button variant="default" onClick={onDismissUrl}>
          {translator.__('chat_webhooks_done')}
        </Button>
      </div>
    </div>
  );
}

/**
 * The name and its setter come from the modal, which needs the text for its own closing rules.
 */
type AddFormProps = Pick<IncomingWebhooksModalProps, 'adding' | 'addError' | 'nameMax' | 'onAdd'> & {
  name: string;
  onName: (name: string) => void;
};

function AddForm({ name, onName, adding, addError, nameMax, onAdd }: AddFormProps) {
  const field = useRef<HTMLInputElement>(null);
  // The form is mounted anew after an address has been dismissed, so the field then gets the focus
  // again.
  useEffect(() => field.current?.focus(), []);
  const add = async (event: SubmitEvent) => {
    // Without this the browser would submit the form itself and load a new page.
    event.preventDefault();
    // The text is cleared only after success. After a refusal it stays, so that the user can
    // correct it and try again.
    if (await onAdd(name)) onName('');
  };
  return (
    <form className={styles.line} onSubmit={(event) => void add(event)}>
      <TextInput
        ref={field}
        data-autofocus
        aria-label={translator.__('chat_webhooks_name')}
        placeholder={translator.__('chat_webhooks_name_placeholder')}
        error={addError && translator.__(addError)}
        autoComplete="off"
        dir="auto"
        maxLength={nameMax}
        disabled={adding}
        value={name}
        data-testid="webhook-name"
        onChange={({ currentTarget }) => onName(currentTarget.value)}
      />
      <Button type="submit" loading={adding} loaderProps={{ type: 'oval' }} disabled={adding || !name.trim()}>
        {translator.__('chat_webhooks_add')}
      </Button>
    </form>
  );
}

/** Dialog that lists a channel's webhooks, with which other tools can post messages. Open while it is mounted. */
export function IncomingWebhooksModal(props: IncomingWebhooksModalProps) {
  const { channelName, status, enabled, canAdd, webhooks, loadError, revokeError, adding, created, revokingId } = props;
  const { onRevoke, onRetry, onClose } = props;
  // Kept here and not in the form because closeOnClickOutside depends on it: with "Buil" typed, a
  // click beside the dialog doesn't discard the text. It also outlives the form, which is
  // unmounted while a new address is shown.
  const [name, setName] = useState('');
  // A single id, so at most one row asks for confirmation. Asking on another row moves the
  // question there.
  const [askedId, setAskedId] = useState<number | null>(null);
  const closeButton = useRef<HTMLButtonElement>(null);
  useReturnFocus();
  // When onRevoke resolves to false, the row is still there, so the focus and askedId are left
  // alone and the user can try again.
  const revoke = async (id: number) => {
    // The focused button has disappeared with its row, so "Close" gets the focus.
    if (await onRevoke(id)) closeButton.current?.focus();
  };
  const alert = (key: string) => (
    <Alert color="red" p="sm" role="alert">
      {translator.__(key)}
    </Alert>
  );
  // The parts below the form depend on both status and the number of rows. A reload with rows
  // present shows no spinner and keeps the rows, and a failed reload shows the retry placeholder
  // above them. The empty text needs status "ready", so it can't appear before an answer has
  // arrived. While one webhook is being revoked, disabled is set for every row, not just its own.
  return (
    <Dialog
      opened
      size="lg"
      onClose={onClose}
      returnFocus={false}
      // The address of a new webhook is shown only once, so the dialog must not be closed by accident.
      closeOnEscape={!created && !adding}
      closeOnClickOutside={!created && !name}
      closeButtonProps={{ disabled: adding }}
      data-testid="incoming-webhooks"
      title={
        <>
          {translator.__('chat_webhooks_title')}
          <small className={styles.channel} dir="auto" title={channelName}>
            {channelName}
          </small>
        </>
      }
    >
      <div className={dialogStyles.controls}>
        <p className={dialogStyles.muted}>{translator.__('chat_webhooks_intro')}</p>
        {status === 'ready' && !enabled && (
          <Alert color="yellow" p="sm">
            {translator.__('chat_webhooks_disabled')}
          </Alert>
        )}
        {created && <Created {...props} created={created} />}
        {!created && canAdd && <AddForm {...props} name={name} onName={setName} />}
        {revokeError && alert(revokeError)}
        {status === 'loading' && webhooks.length === 0 && (
          <Spinner size={24} label={translator.__('please_wait')} className={styles.spinner} />
        )}
        {status === 'failed' && loadError && (
          <ListPlaceholder state="failed" text={translator.__(loadError)} onRetry={onRetry} />
        )}
        {status === 'ready' && webhooks.length === 0 && (
          <ListPlaceholder state="empty" text={translator.__('chat_webhooks_empty')} />
        )}
        {webhooks.length > 0 && (
          <ul className={styles.list}>
            {webhooks.map((webhook) => (
              <IncomingWebhookRow
                key={webhook.id}
                webhook={webhook}
                confirming={askedId === webhook.id}
                revoking={revokingId === webhook.id}
                disabled={revokingId !== null}
                onAskRevoke={() => setAskedId(webhook.id)}
                onCancelRevoke={() => setAskedId(null)}
                onRevoke={() => void revoke(webhook.id)}
              />
            ))}
          </ul>
        )}
        <div className={dialogStyles.buttons}>
          <Button ref={closeButton} variant="default" disabled={adding} onClick={onClose}>
            {translator.__('close_word')}
          </Button>
        </div>
      </div>
    </Dialog>
  );
}
