import { type NativeImage, Notification, nativeImage } from 'electron';
import { z } from 'zod';
import { traceWindowRaise } from '../diagnostics/windowRaiseTrace';
import { hostLog } from '../hostLog';
import { getMainWindow, sendToRenderer } from '../startup/hostState';
import { holdNotification } from './liveNotifications';

export const desktopNotificationSchema = z
  .object({
    title: z.unknown(),
    body: z.unknown(),
    icon: z.unknown(),
    roomId: z.unknown(),
    chatId: z.unknown(),
    createdAt: z.unknown(),
    messageId: z.unknown(),
  })
  .partial();

export type DesktopNotificationRequest = z.infer<typeof desktopNotificationSchema>;

function imageOf(icon: unknown): NativeImage | string | undefined {
  if (typeof icon !== 'string' || !icon) return undefined;
  try {
    return icon.startsWith('data:') ? nativeImage.createFromDataURL(icon) : icon;
  } catch (error) {
    hostLog.error('[notify-desktop] icon: ', error);
    return undefined;
  }
}

function raiseMainWindow(): void {
  try {
    const main = getMainWindow();
    traceWindowRaise('notification:click(notify-desktop)', main);
    main?.show();
    if (main?.isMinimized()) main.restore();
    main?.focus();
  } catch (error) {
    hostLog.error('[notify-desktop click show]: ', error);
  }
}

export function showDesktopNotification(request: DesktopNotificationRequest): void {
  if (!Notification.isSupported()) return;
  const notification = new Notification({
    title: String(request.title || ''),
    body: String(request.body || ''),
    silent: true,
    icon: imageOf(request.icon),
  });
  holdNotification(notification);
  notification.on('click', () => {
    raiseMainWindow();
    sendToRenderer('focus-room', {
      roomId: request.roomId == null ? null : String(request.roomId),
      chatId: request.chatId ?? null,
      createdAt: request.createdAt ?? null,
      messageId: request.messageId ?? null,
    });
  });
  notification.show();
}
