/*
 * Passes three kinds of recording events from the user's recorder inbox channel to optional
 * handlers with their payloads unchanged, while personalInbox takes care of opening and leaving
 * the channel and of postponing the subscription until there is a push connection.
 */
import { recorderV1 } from '../../server/endpoints/recorderV1';
import { personalInbox } from './personalInbox';

interface RecorderInboxHandlers {
  onRecordingStatus?(payload: unknown): void;
  onRecordingEngagement?(payload: unknown): void;
  onRecordingFirstView?(payload: unknown): void;
}

const inbox = personalInbox<RecorderInboxHandlers>({
  slot: 'recorder',
  operation: 'subscribeRecorderInbox',
  channelName: recorderV1.channels.inbox,
  bind(channel, handlers) {
    channel.bind('recording:status', (payload: unknown) => handlers.onRecordingStatus?.(payload));
    channel.bind('recording:engagement', (payload: unknown) => handlers.onRecordingEngagement?.(payload));
    channel.bind('recording:first_view', (payload: unknown) => handlers.onRecordingFirstView?.(payload));
  },
});

export const subscribeRecorderInbox = inbox.subscribe;
export const unsubscribeRecorderInbox = inbox.unsubscribe;
