/*
 * Runs the dialog's requests and records their progress in the store. Each operation notes the
 * open channel and the dialog's generation first, sends its request, and drops the answer if the
 * dialog has been closed or reopened meanwhile. Adding and revoking change the list in the store
 * directly, and a load that overlaps with such a change starts over. Failures become message keys
 * in the state instead of rejected promises, and adding and revoking also report success as a
 * boolean.
 */
import { collapseSpaces } from '../../../common/collapseSpaces';
import { log } from '../../foundation/log/log';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { describeFailure, toServerRefusal } from '../../server/chatAdapters/failures';
import { eachOf } from '../../server/chatAdapters/valueRules';
import { createWebhook, deleteWebhook, listWebhooks } from '../../server/chatService/webhooks';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { sendOrFind } from '../../server/lostResponses/sendOrFind';
import { requireResponse } from '../../server/requireResponse';
import { toIncomingWebhook, webhookErrorKey } from './incomingWebhook';
import {
  webhookAdded,
  webhookAddFailed,
  webhookAddStarted,
  webhookRevoked,
  webhookRevokeFailed,
  webhookRevokeStarted,
  webhooksDialogClosed,
  webhooksLoaded,
  webhooksLoadFailed,
  webhooksLoadStarted,
} from './incomingWebhooksSlice';
import { isCurrentWebhooksDialog, webhooksDialogGeneration } from './webhooksDialogGeneration';

/**
 * Applies to the name after its spaces are collapsed: 80 characters pass and 81 are refused.
 */
export const WEBHOOK_NAME_LENGTH = 80;

/**
 * Returns the channel whose webhooks the dialog shows. `isCurrent` returns false after the dialog was closed or has
 * shown another channel.
 */
function openChannel(getState: () => RootState) {
  const { open } = getState().incomingWebhooks;
  // Read when the operation starts. Callers must therefore call openChannel before their first
  // await, or a reopened dialog would look like the one that asked.
  const asked = webhooksDialogGeneration.current();
  return open && { roomId: open.roomId, isCurrent: () => isCurrentWebhooksDialog(getState, open.roomId, asked) };
}

const tokenOf = ({ auth }: RootState) => auth.sessionId;

export const loadIncomingWebhooksAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const channel = openChannel(getState);
  if (!channel) return;
  dispatch(webhooksLoadStarted());
  // Kept to compare by identity later. Starting a load leaves this array in place, while adding or
  // revoking a webhook puts a new one in the state.
  const { webhooks: known } = getState().incomingWebhooks;
  try {
    const response = requireResponse(await listWebhooks(tokenOf(getState()), channel.roomId));
    if (!channel.isCurrent()) return;
    // A webhook was added or revoked during the request, so the response may be outdated and the list is loaded again.
    if (getState().incomingWebhooks.webhooks !== known) return dispatch(loadIncomingWebhooksAsync());
    // The defaults differ: webhooks count as enabled unless the server says false, but adding is
    // offered only on an explicit true.
    dispatch(
      webhooksLoaded({
        enabled: response.enabled !== false,
        canAdd: response.can_add === true,
        webhooks: eachOf(response.webhooks, toIncomingWebhook),
      }),
    );
  } catch (failure) {
    // An error from an earlier dialog must not appear in one that was opened since.
    if (!channel.isCurrent()) return;
    log.warn('[incomingWebhooks/load]', describeFailure(failure));
    dispatch(webhooksLoadFailed(webhookErrorKey(failure)));
  }
};

/** Adds a webhook and shows its address. Returns true on success. */
export const addIncomingWebhookAsync =
  (typed: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const channel = openChannel(getState);
    // Only one webhook is added at a time, so a second submit during the request does nothing.
    if (!channel || getState().incomingWebhooks.adding) return false;
    const name = collapseSpaces(typed);
    if (!name || name.length > WEBHOOK_NAME_LENGTH) {
      // The name is empty or too long here, and an empty one gets the message that a name is
      // needed. No request has been made yet.
      dispatch(webhookAddFailed(name ? 'chat_webhooks_name_long' : 'chat_webhooks_name_needed'));
      return false;
    }
    dispatch(webhookAddStarted());
    try {
      const response = await createWebhook(tokenOf(getState()), channel.roomId, name);
      // The state now belongs to another dialog or to none, so the address is not stored and the
      // caller gets false.
      if (!channel.isCurrent()) return false;
      const webhook = toIncomingWebhook(response?.webhook);
      // Without the address or a valid webhook there is nothing to show, so such an answer takes
      // the failure path below.
      if (!response?.url || !webhook) throw new Error('no answer');
      dispatch(webhookAdded({ webhook, url: response.url }));
      return true;
    } catch (failure) {
      if (!channel.isCurrent()) return false;
      log.warn('[incomingWebhooks/add]', describeFailure(failure));
      dispatch(webhookAddFailed(webhookErrorKey(failure)));
      // If the response was lost, the webhook may exist nevertheless, so the list is loaded again.
      if (!isRefused(failure)) void dispatch(loadIncomingWebhooksAsync());
      return false;
    }
  };

/** Revokes a webhook. Returns true on success, and also if the webhook no longer existed. */
export const revokeIncomingWebhookAsync =
  (id: number): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const channel = openChannel(getState);
    // Only one webhook is revoked at a time. The check is against null, since revokingId holds an
    // id and not a flag.
    if (!channel || getState().incomingWebhooks.revokingId !== null) return false;
    dispatch(webhookRevokeStarted(id));
    // Read once, so that the deletion and the check of its outcome use the same session.
    const token = tokenOf(getState());
    try {
      // The second function finds out what happened when the answer to the deletion is lost. It
      // returns true if the webhook is no longer listed, and null if it still is.
      const result = await sendOrFind<unknown>(
        () => deleteWebhook(token, channel.roomId, id),
        async () => {
          const { webhooks } = requireResponse(await listWebhooks(token, channel.roomId));
          return eachOf(webhooks, toIncomingWebhook).some((webhook) => webhook.id === id) ? null : true;
        },
      );
      if (!channel.isCurrent()) return false;
      // An empty result means that the deletion isn't confirmed. Throwing sends it through the
      // same failure handling as a refusal.
      if (!result) throw new Error('no answer');
    } catch (failure) {
      if (!channel.isCurrent()) return false;
      // A webhook that the server doesn't know is already gone, which is what the user wanted. The
      // code then goes on to remove it from the list.
      if (toServerRefusal(failure).code !== 'webhook_not_found') {
        log.warn('[incomingWebhooks/revoke]', describeFailure(failure));
        dispatch(webhookRevokeFailed(webhookErrorKey(failure)));
        return false;
      }
    }
    dispatch(webhookRevoked(id));
    return true;
  };

export const closeIncomingWebhooks = (): AppThunk => (dispatch) => {
  // Makes requests that are still running outdated, even if the same channel is opened again
  // before they are answered.
  webhooksDialogGeneration.advance();
  dispatch(webhooksDialogClosed());
};
