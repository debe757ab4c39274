/*
 * Opens the dialog for a channel's incoming webhooks and then loads them, so the dialog is there
 * before the list arrives.
 */
import { loadIncomingWebhooksAsync } from '../../../channels/webhooks/incomingWebhooks';
import { webhooksDialogOpened } from '../../../channels/webhooks/incomingWebhooksSlice';
import { webhooksDialogGeneration } from '../../../channels/webhooks/webhooksDialogGeneration';
import type { AppThunk } from '../../../foundation/store/store';

interface WebhooksChannel {
  chatId: string;
  roomId: number;
  name: string;
}

export const openIncomingWebhooks =
  (channel: WebhooksChannel): AppThunk<Promise<void>> =>
  async (dispatch) => {
    // Has to come first, so that the dialog opens and its load starts in the new generation.
    webhooksDialogGeneration.advance();
    dispatch(webhooksDialogOpened(channel));
    await dispatch(loadIncomingWebhooksAsync());
  };
