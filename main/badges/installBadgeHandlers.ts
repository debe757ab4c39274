import { z } from 'zod';
import { onPageMessage } from '../ipc/pageMessages';
import { focusAppInSystemTry } from '../notificationCompanion/sendMessagetoNotificationApp';
import { setBadge } from './setBadge';

const badgeRecord = z.object({ count: z.unknown(), flash: z.unknown(), important: z.unknown() }).partial();

export function installBadgeHandlers(): void {
  onPageMessage('updateBadge', z.tuple([z.unknown(), z.unknown()]), (_event, count, stop) => {
    setBadge(count, false, Boolean(stop));
    if (Number(count) > 0) focusAppInSystemTry();
  });
  onPageMessage(
    'set-badge',
    z.tuple([badgeRecord.default({})]),
    (_event, record) => {
      const count = Number.isFinite(Number(record.count)) ? Math.max(Number(record.count), 0) : 0;
      const isFlashing = Boolean(record.flash) && count > 0;
      const kind = isFlashing && record.important === true ? 'critical' : 'informational';
      setBadge(count, isFlashing, count === 0, kind);
    },
    { tag: '[set-badge] ipc:' },
  );
}
