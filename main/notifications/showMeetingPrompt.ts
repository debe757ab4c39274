import { Notification } from 'electron';
import { z } from 'zod';
import { sendToRenderer } from '../startup/hostState';
import { holdNotification } from './liveNotifications';

export const meetingPromptSchema = z
  .object({
    eventId: z.unknown(),
    title: z.unknown(),
    body: z.unknown(),
    joinUrl: z.unknown(),
    joinLabel: z.unknown(),
    closeAfterMs: z.unknown(),
    silent: z.unknown(),
  })
  .partial();

type MeetingPromptRequest = z.infer<typeof meetingPromptSchema>;

/**
 * On macOS, shows a notification with a button to join a meeting that begins soon. On other systems, the page shows one
 * itself.
 */
export function showMeetingPrompt(request: MeetingPromptRequest, platform = process.platform): void {
  if (platform !== 'darwin' || !Notification.isSupported()) return;
  const { eventId, joinUrl } = request;
  if (typeof eventId !== 'string' || !eventId) return;
  if (typeof joinUrl !== 'string' || !/^https?:\/\//i.test(joinUrl)) return;
  const notification = new Notification({
    title: String(request.title || ''),
    body: String(request.body || ''),
    silent: request.silent === true,
    actions: [{ type: 'button', text: String(request.joinLabel || 'Join') }],
  });
  holdNotification(notification);
  notification.on('click', () => sendToRenderer('meeting-prompt:click', { eventId }));
  notification.on('action', () => sendToRenderer('meeting-prompt:join', { eventId, url: joinUrl }));
  notification.show();
  const closeAfterMs = Number(request.closeAfterMs);
  if (Number.isFinite(closeAfterMs) && closeAfterMs > 0) setTimeout(() => notification.close(), closeAfterMs);
}
