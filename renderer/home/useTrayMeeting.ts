import { useEffect, useEffectEvent } from 'react';
import { platform } from '../foundation/platform/platform';
import { translator } from '../foundation/text/translator';
import { formatClockTime, isOngoing, joinableUrl, splitDayEvents } from './rules/dayEvents';
import type { ScheduleView } from './todayModel';

const TICK_MS = 30_000;

const sendToTray = (meeting: object | null) => platform.ipc.send('tray:next-meeting', meeting);

/** Returns the current or next event for the tray. */
function nextMeeting({ events, zone }: ScheduleView, now: number): object | null {
  const { focal } = splitDayEvents(events, now);
  if (!focal) return null;
  const when = isOngoing(focal, now) ? translator.__('tray_meeting_now') : formatClockTime(focal.start, zone);
  return { title: focal.title, when, joinUrl: joinableUrl(focal, now) };
}

/** Shows the next meeting in the tray's menu, from which the user can join it. */
export function useTrayMeeting(schedule: ScheduleView | null, openInBrowser: (link: string) => void): void {
  useEffect(() => {
    const tell = () => sendToTray(schedule && nextMeeting(schedule, Date.now()));
    tell();
    if (!schedule) return;
    const timer = setInterval(tell, TICK_MS);
    return () => clearInterval(timer);
  }, [schedule]);
  // Removes the meeting from the tray at sign-out, so that the next user does not see it.
  useEffect(() => () => sendToTray(null), []);

  const join = useEffectEvent((message: unknown) => {
    const url = (message as { url?: unknown } | null)?.url;
    if (typeof url === 'string') openInBrowser(url);
  });
  useEffect(() => platform.ipc.on('tray:join-meeting', (message) => join(message)), []);
}
