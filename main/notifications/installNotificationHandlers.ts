import { z } from 'zod';
import { onPageMessage } from '../ipc/pageMessages';
import { onSignedInUserChange } from '../signedInUserKey';
import { closeNotifications } from './liveNotifications';
import { chatNotificationSchema, showChatNotification } from './showChatNotification';
import { desktopNotificationSchema, showDesktopNotification } from './showDesktopNotification';
import { meetingPromptSchema, showMeetingPrompt } from './showMeetingPrompt';

export function installNotificationHandlers(): void {
  onSignedInUserChange(closeNotifications);
  onPageMessage(
    'notify-desktop',
    z.tuple([desktopNotificationSchema.default({})]),
    (_event, request) => showDesktopNotification(request),
    { tag: '[notify-desktop] ipc:' },
  );
  onPageMessage('show-notification', z.tuple([chatNotificationSchema]), (_event, request) =>
    showChatNotification(request),
  );
  onPageMessage(
    'meeting-prompt:show',
    z.tuple([meetingPromptSchema.default({})]),
    (_event, request) => showMeetingPrompt(request),
    { tag: '[meeting-prompt:show] ipc:' },
  );
}
