import { z } from 'zod';
import { onPageMessage } from '../ipc/pageMessages';
import { onPersonChanged } from '../signedInPerson';
import { closeNotifications } from './liveNotifications';
import { chatNotificationSchema, showChatNotification } from './showChatNotification';
import { meetingPromptSchema, showMeetingPrompt } from './showMeetingPrompt';

export function installNotificationHandlers(): void {
  onPersonChanged(closeNotifications);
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
