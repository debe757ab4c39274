import { app, dialog, type IpcMainEvent } from 'electron';
import { zozuriChannels as channels } from '../../../../common/zozuri/zozuriChannels';
import { type CalendarResult, failedCalendar } from './calendarResult';
import { macCalendar } from './macCalendar';
import { windowsCalendar } from './windowsCalendar';

/**
 * Returns the next events from the computer's own calendar. Never rejects. If the calendar can't be read, `status`
 * contains the reason.
 */
export async function getCalendarEvents(platform = process.platform): Promise<CalendarResult> {
  if (platform === 'darwin') return macCalendar();
  return platform === 'win32' ? windowsCalendar() : failedCalendar('unsupported');
}

export async function showCalendarNotice(): Promise<void> {
  const where = 'Grant access in System Settings → Privacy & Security → Calendars.';
  const message = `${app.getName() || 'This app'} needs calendar access to show upcoming meetings. ${where}`;
  await dialog.showMessageBox({ type: 'info', title: 'Calendar Access', message }).catch(() => {});
}

export async function handleCalendarRequest({ sender }: Pick<IpcMainEvent, 'sender'>): Promise<void> {
  const result = await getCalendarEvents();
  if (!sender.isDestroyed()) sender.send(channels.calendarEvents, result);
  if (result.status === 'denied') await showCalendarNotice();
}
