import { Notification, nativeImage } from 'electron';
import { z } from 'zod';
import { traceWindowRaise } from '../diagnostics/windowRaiseTrace';
import { getMainWindow, sendToRenderer } from '../startup/hostState';
import { holdNotification } from './liveNotifications';

/** Checks only the fields that the notification shows. All others are returned to the page when the user responds. */
export const chatNotificationSchema = z.looseObject({
  title: z.string().optional(),
  subtitle: z.string().optional(),
  body: z.string().optional(),
  icon: z.string().nullish(),
  silent: z.boolean().optional(),
  hasReply: z.boolean().optional(),
  replyPlaceholder: z.string().optional(),
  timeoutType: z.enum(['default', 'never']).optional(),
  actions: z
    .array(z.looseObject({ type: z.literal('button'), text: z.string(), id: z.string().optional() }))
    .optional(),
});

type ChatNotificationRequest = z.infer<typeof chatNotificationSchema>;

const MARK_AS_READ = 'mark-as-read';

function imageOf(icon: string): Electron.NativeImage {
  return icon.startsWith('data:') ? nativeImage.createFromDataURL(icon) : nativeImage.createEmpty();
}

/** Shows a notification for a message. The user can click it, reply in it or mark the message as read. */
export function showChatNotification(request: ChatNotificationRequest): void {
  if (!Notification.isSupported()) return;
  const { title, subtitle, body, icon, silent, hasReply, replyPlaceholder, timeoutType, actions } = request;
  const notification = new Notification({
    title,
    subtitle,
    body,
    silent,
    hasReply,
    replyPlaceholder,
    timeoutType,
    actions: actions?.map(({ type, text }) => ({ type, text })),
    ...(icon ? { icon: imageOf(icon) } : {}),
  });
  // The page receives this data when the user responds to the notification, but doesn't need the icon.
  const returned = icon ? { ...request, icon: {} } : { ...request };
  const tell = (channel: string, more: object = {}) =>
    sendToRenderer(channel, { ...structuredClone(returned), ...more });
  holdNotification(notification);
  notification.on('click', () => {
    const main = getMainWindow();
    traceWindowRaise('notification:click(show-notification)', main);
    main?.show();
    tell('click-mac-notification');
  });
  notification.on('reply', (_event, reply) => {
    if (reply.trim()) tell('reply-mac-notification', { msg: reply });
  });
  notification.on('action', (_event, index) => {
    if (actions?.[index]?.id === MARK_AS_READ) tell('mark-as-read-mac-notification');
  });
  notification.show();
}
