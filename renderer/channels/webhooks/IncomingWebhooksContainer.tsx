/*
 * Connects the webhooks dialog to the store. It passes the slice's state down as props and turns
 * the dialog's callbacks into actions, and it renders nothing while no room is open.
 */
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { copyWithToast } from '../../foundation/utils/copyWithToast';
import { IncomingWebhooksModal } from './IncomingWebhooksModal';
import {
  addIncomingWebhookAsync,
  closeIncomingWebhooks,
  loadIncomingWebhooksAsync,
  revokeIncomingWebhookAsync,
  WEBHOOK_NAME_LENGTH,
} from './incomingWebhooks';
import { webhookUrlDismissed } from './incomingWebhooksSlice';

const copyUrl = (url: string) => copyWithToast(url, 'chat_webhooks_url_copied');

export function IncomingWebhooksContainer() {
  const dispatch = useDispatch<AppDispatch>();
  // `open` holds the room's ID and name and is taken out here, because the dialog receives the
  // remaining state as props.
  const { open, ...state } = useSelector(({ incomingWebhooks }: RootState) => incomingWebhooks);
  if (!open) return null;
  // The room ID is the key, so another room gets a fresh dialog without local state from the
  // previous one.
  return (
    <IncomingWebhooksModal
      key={open.roomId}
      {...state}
      channelName={open.name}
      nameMax={WEBHOOK_NAME_LENGTH}
      onAdd={(name) => dispatch(addIncomingWebhookAsync(name))}
      onCopyUrl={(url) => void copyUrl(url)}
      onDismissUrl={() => dispatch(webhookUrlDismissed())}
      onRevoke={(id) => dispatch(revokeIncomingWebhookAsync(id))}
      onRetry={() => void dispatch(loadIncomingWebhooksAsync())}
      onClose={() => dispatch(closeIncomingWebhooks())}
    />
  );
}
