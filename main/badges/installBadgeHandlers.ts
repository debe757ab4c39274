import { z } from 'zod';
import { onPageMessage } from '../ipc/pageMessages';
import { focusAppInSystemTry } from '../notificationCompanion/sendMessagetoNotificationApp';
import { setBadge } from './setBadge';

const badgeRecord = z.object({ count: z.unknown(), flash: z.unknown(), important: z.unknown() }).partial();

export function installBadgeHandlers(): void {
  const values = z.tuple([z.unknown(), z.unknown(), z.unknown(), z.unknown()]);
  onPageMessage('updateBadge', values, (_event, count, flash, stop, bounces) => {
    setBadge(count, Boolean(flash), Boolean(stop), typeof bounces === 'number' ? bounces : 1);
    if (Number(count) > 0) focusAppInSystemTry();
  });
  onPageMessage(
    'set-badge',
    z.tuple([badgeRecord.default({})]),
    (_event, record) => {
      const count = Number.isFinite(Number(record.count)) ? Math.max(Number(record.count), 0) : 0;
      const isFlashing = Boolean(record.flash) && count > 0;
      const kind = isFlashing && record.important === true ? 'critical' : 'informational';
      setBadge(count, isFlashing, count === 0, isFlashing ? 1 : 0, kind);
    },
    { tag: '[set-badge] ipc:' },
  );
}
