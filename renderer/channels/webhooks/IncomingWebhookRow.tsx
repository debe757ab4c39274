/*
 * Shows one incoming webhook with its history and a button to revoke it. The parent decides
 * through `confirming` whether the button or the question is shown, and the row reports clicks
 * through callbacks. Only one of the two is mounted at a time, so the row moves the keyboard focus
 * itself whenever they are exchanged.
 */
import { Button } from '@mantine/core';
import { Plug } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { Icon } from '../../foundation/controls/Icon';
import { formatWhen } from '../../foundation/dates/formatWhen';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './IncomingWebhooksModal.module.css';
import type { IncomingWebhook } from './incomingWebhooksSlice';

interface IncomingWebhookRowProps {
  webhook: IncomingWebhook;
  /** True while the user is asked whether to revoke the webhook. */
  confirming: boolean;
  /**
   * True while this webhook is being revoked. It shows the spinner, whereas `disabled` also blocks
   * the buttons of the other rows.
   */
  revoking: boolean;
  /** True while any webhook is being revoked. */
  disabled: boolean;
  onAskRevoke: () => void;
  onCancelRevoke: () => void;
  onRevoke: () => void;
}

/**
 * Joins two parts with a dot: when the webhook was added, with the creator if the name is known,
 * and when it last posted. Without `lastUsedAt`, the second part says that it has never posted.
 */
function historyOf({ createdByName, createdAt, lastUsedAt }: IncomingWebhook): string {
  const when = formatWhen(createdAt);
  const added = createdByName
    ? fillTemplate('chat_webhooks_added_by', { name: createdByName, when })
    : fillTemplate('chat_webhooks_added_on', { when });
  const posted = lastUsedAt
    ? fillTemplate('chat_webhooks_last_posted', { when: formatWhen(lastUsedAt) })
    : translator.__('chat_webhooks_never_posted');
  return `${added} · ${posted}`;
}

type QuestionProps = Omit<IncomingWebhookRowProps, 'confirming' | 'onAskRevoke'>;

/**
 * Asks whether to revoke the webhook. Moves the keyboard focus to "Cancel", because the button that had the focus has
 * disappeared.
 */
function Question({ webhook, revoking, disabled, onCancelRevoke, onRevoke }: QuestionProps) {
  const cancel = useRef<HTMLButtonElement>(null);
  // The empty dependency list moves the focus once, when the question appears. Later renders, for
  // example when `revoking` changes, leave the focus where the user has put it.
  useEffect(() => cancel.current?.focus(), []);
  return (
    <div className={styles.question}>
      <p dir="auto">{fillTemplate('chat_webhooks_revoke_confirm', { name: webhook.name })}</p>
      <Button ref={cancel} variant="default" size="xs" disabled={disabled} onClick={onCancelRevoke}>
        {translator.__('cancel_word')}
      </Button>
      <Button
        size="xs"
        color="red"
        loading={revoking}
        loaderProps={{ type: 'oval' }}
        disabled={disabled}
        data-testid="webhook-revoke"
        onClick={onRevoke}
      >
        {translator.__('chat_webhooks_revoke')}
      </Button>
    </div>
  );
}

export function IncomingWebhookRow(props: IncomingWebhookRowProps) {
  const { webhook, confirming, disabled, onAskRevoke, onCancelRevoke } = props;
  const ask = useRef<HTMLButtonElement>(null);
  const history = historyOf(webhook);
  // Cancels the question and returns the focus to the button that opened it.
  const keep = () => {
    // React would otherwise render after this handler, and `ask.current` would still be null in
    // the next line, because the button is not mounted while the question is shown.
    flushSync(onCancelRevoke);
    ask.current?.focus();
  };
  return (
    <li className={styles.row} data-testid="webhook-row">
      <Icon icon={Plug} className={styles.plug} />
      <div className={styles.what}>
        <span>
          <strong dir="auto" title={webhook.name}>
            {webhook.name}
          </strong>
          {webhook.urlHint && <code>{webhook.urlHint}</code>}
        </span>
        <small title={history}>{history}</small>
      </div>
      {confirming ? (
        <Question {...props} onCancelRevoke={keep} />
      ) : (
        <Button ref={ask} variant="default" size="xs" disabled={disabled} onClick={onAskRevoke}>
          {translator.__('chat_webhooks_revoke')}
        </Button>
      )}
    </li>
  );
}
