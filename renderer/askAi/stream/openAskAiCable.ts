/*
 * Opens one WebSocket and keeps at most one channel subscription on it, for the conversation whose
 * answers are wanted. Subscribing to another conversation first ends the previous subscription,
 * while the socket stays open. Incoming messages are converted to events and passed to the
 * listeners, as are changes of the connection. After `close`, the client is finished and a new one
 * has to be opened.
 */
import type { Subscription } from '@rails/actioncable';
import { log } from '../../foundation/log/log';
import { closeCableConsumer, createCableConsumer, isCableActive } from './createCableConsumer';
import { type AskAiStreamEvent, handleAskAiStreamFrame } from './handleAskAiStreamFrame';

const TAG = '[ai/askAiCable]';

interface Listeners {
  onEvent: (event: AskAiStreamEvent) => void;
  onConnected: () => void;
  /**
   * Called when the connection is lost. The WebSocket library then reconnects by itself, and `onConnected` is called
   * again.
   */
  onDisconnected: () => void;
  /**
   * The rejected conversation still counts as subscribed, so `resetSubscription` must be called
   * before the same id can be tried again.
   */
  onRejected: () => void;
}

/** A WebSocket connection that receives the answers of one conversation at a time. */
export interface AskAiStreamClient {
  /** True while the WebSocket is open or opening. */
  isActive(): boolean;
  ensureSubscribed(conversationId: string): void;
  /** Stops receiving answers but keeps the WebSocket open. */
  resetSubscription(): void;
  cancel(): void;
  close(): void;
}

export function openAskAiCable(
  address: string,
  token: string,
  businessId: string | undefined,
  listeners: Listeners,
): AskAiStreamClient {
  const consumer = createCableConsumer(address, token);
  // Connects right away instead of waiting for the first subscription, which would otherwise open
  // the connection.
  consumer.connect();
  let subscription: Subscription | null = null;
  let subscribedTo: string | null = null;

  function resetSubscription(): void {
    // Both variables are cleared before `unsubscribe` runs, so they are already reset if it
    // throws.
    const ended = subscription;
    subscription = null;
    subscribedTo = null;
    ended?.unsubscribe();
  }

  return {
    isActive: () => isCableActive(consumer),
    resetSubscription,
    ensureSubscribed(conversationId) {
      // Repeated calls for the same conversation do nothing, so callers can make sure of the
      // subscription before each question without interrupting an answer.
      if (!conversationId || conversationId === subscribedTo) return;
      resetSubscription();
      subscribedTo = conversationId;
      const channel = {
        channel: 'AiResponseChannel',
        conversation_id: conversationId,
        ...(businessId && { business_id: businessId }),
      };
      subscription = consumer.subscriptions.create(channel, {
        connected() {
          log.info(TAG, 'subscribed', conversationId);
          listeners.onConnected();
        },
        disconnected() {
          log.info(TAG, 'disconnected', conversationId);
          listeners.onDisconnected();
        },
        rejected() {
          log.error(TAG, 'subscription rejected', conversationId);
          listeners.onRejected();
        },
        received(frame: unknown) {
          const event = handleAskAiStreamFrame(frame);
          // Messages that are ignored or invalid give null and never reach the listener.
          if (event) listeners.onEvent(event);
        },
      });
    },
    cancel() {
      // Does nothing without a subscription. The subscription itself stays, so later events still
      // arrive.
      subscription?.perform('cancel_stream', {});
    },
    close() {
      try {
        // The socket must be closed even if ending the subscription throws, hence the `finally`.
        resetSubscription();
      } finally {
        closeCableConsumer(consumer);
      }
    },
  };
}
