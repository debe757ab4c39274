/*
 * Connects push events about notepad meetings to optional handlers that the caller supplies. There
 * are two routes: the user's inbox channel, which personalInbox manages and postpones while there
 * is no connection, and a channel per meeting, which is opened directly and never postponed. Both
 * share the handling of deletions. Field names and missing values are evened out here, so handlers
 * needn't know the variants in which the server sends them.
 */
import { log } from '../../foundation/log/log';
import { aiNotepadV1 } from '../../server/endpoints/aiNotepadV1';
import { leaveChannel, openChannel } from './channelRegistry';
import { toPayload } from './chatEvents';
import type { PushChannel } from './PushClient';
import { personalInbox } from './personalInbox';
import { type Id, pusherState } from './pusherState';

// These are methods, not function properties. TypeScript then allows handlers with more specific payload types.
export interface NotepadInboxHandlers {
  onMeetingUpserted?(meeting: unknown, kind: 'created' | 'updated'): void;
  onActionItemAssigned?(item: unknown): void;
  onMeetingDeleted?(meetingId: Id): void;
}

export interface MeetingCallbacks {
  onProgress?(progress: { percent: number }): void;
  onArtifactsReady?(payload: unknown): void;
  onArtifactsPartial?(payload: unknown): void;
  onStatusChange?(change: { status: string; failureReason?: string; processingStage?: string | null }): void;
  onSectionRevised?(payload: unknown): void;
  onAudioOverviewReady?(overview: { url?: string; duration?: number }): void;
  onMeetingDeleted?(meetingId: Id): void;
}

/**
 * Accepts the ID in snake case or camel case, so { meetingId: 5 } and { meeting_id: 5 } both
 * report 5. An event without a usable ID is dropped, because the receiver couldn't tell which
 * meeting to remove.
 */
function onDeleted(channel: PushChannel, receiver: { onMeetingDeleted?(meetingId: Id): void }): void {
  channel.bind('meeting:deleted', (data: unknown) => {
    const payload = toPayload(data);
    const meetingId = payload.meeting_id ?? payload.meetingId;
    if (meetingId) receiver.onMeetingDeleted?.(meetingId as Id);
  });
}

const inbox = personalInbox<NotepadInboxHandlers>({
  slot: 'notepad',
  operation: 'subscribeAiNotepadInbox',
  channelName: aiNotepadV1.channels.inbox,
  bind(channel, handlers) {
    for (const kind of ['created', 'updated'] as const) {
      // The event name decides the kind, not the payload. The meeting may be wrapped or be the
      // payload itself: { meeting: { id: 5 } } passes on { id: 5 }, and a bare { id: 5 } is passed
      // on whole.
      channel.bind(`meeting:${kind}`, (payload: unknown) =>
        handlers.onMeetingUpserted?.(toPayload(payload).meeting || payload, kind),
      );
    }
    channel.bind('action_item:assigned', (payload: unknown) =>
      handlers.onActionItemAssigned?.(toPayload(payload).action_item || payload),
    );
    onDeleted(channel, handlers);
  },
});

export const subscribeAiNotepadInbox = inbox.subscribe;
export const unsubscribeAiNotepadInbox = inbox.unsubscribe;

function bindMeetingEvents(channel: PushChannel, callbacks: MeetingCallbacks): void {
  // Converts the payload before a receiver sees it, so the receivers below can destructure it and
  // use `in` on it.
  const on = (event: string, receive: (payload: Record<string, unknown>) => void) =>
    channel.bind(event, (payload: unknown) => receive(toPayload(payload)));

  // A missing or null percentage counts as 0, so an empty event reports { percent: 0 }.
  on('capture:progress', ({ percent }) => callbacks.onProgress?.({ percent: (percent as number) ?? 0 }));
  on('artifacts:ready', (payload) => callbacks.onArtifactsReady?.(payload));
  on('artifacts:partial', (payload) => callbacks.onArtifactsPartial?.(payload));
  on('section:revised', (payload) => callbacks.onSectionRevised?.(payload));
  // The payload { error_message: 'no sound' } gives the status 'unknown' and the failure reason
  // 'no sound', without a processingStage key. If both error fields are present, `error_message`
  // wins.
  on('meeting:status', (payload) =>
    callbacks.onStatusChange?.({
      status: (payload.status as string) ?? 'unknown',
      failureReason: (payload.error_message ?? payload.failure_reason) as string | undefined,
      // If `processing_stage` is missing, the stage hasn't changed. If it is null, the processing has ended.
      ...('processing_stage' in payload ? { processingStage: payload.processing_stage as string | null } : {}),
    }),
  );
  // A duration that isn't a number, such as '90', becomes undefined, so receivers can calculate
  // with it once they have checked for undefined.
  on('audio_overview:ready', ({ url, duration }) =>
    callbacks.onAudioOverviewReady?.({
      url: url as string | undefined,
      duration: typeof duration === 'number' ? duration : undefined,
    }),
  );
  onDeleted(channel, callbacks);
}

/**
 * Subscribes the events of one meeting. Returns null if there is no push connection. The caller must then request the
 * meeting's state from the server.
 */
export function subscribeMeeting(meetingId: Id | null | undefined, callbacks: MeetingCallbacks): PushChannel | null {
  if (!meetingId) {
    log.error('[tarnisPusher/meeting] subscribeMeeting: missing meetingId, refusing to subscribe');
    return null;
  }
  return openChannel(aiNotepadV1.channels.meeting(meetingId), (channel) => {
    bindMeetingEvents(channel, callbacks);
    log.info('[tarnisPusher/meeting] subscribed', channel.name);
  });
}

export function unsubscribeMeeting(meetingId: Id): void {
  const name = aiNotepadV1.channels.meeting(meetingId);
  // Leaving a meeting that isn't open does nothing and logs nothing, so callers may call this more
  // than once.
  if (!pusherState.channels.has(name)) return;
  leaveChannel(name);
  log.info('[tarnisPusher/meeting] unsubscribed', name);
}
