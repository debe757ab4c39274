import type { WebContents } from 'electron';
import { zozuriChannels as channels } from '../../common/zozuri/zozuriChannels';
import type { SubmittedMeeting } from '../../common/zozuri/zozuriRecords';
import { hostLog } from '../hostLog';
import { zozuriState } from './zozuriState';

/** The page that can save finished meetings. Null when there is none, for example while it reloads. */
let listener: WebContents | null = null;
const watched = new WeakSet<WebContents>();
/**
 * Finished meetings that the page hasn't received yet. Their order must not change, because the page uses it to
 * identify them.
 */
let held: SubmittedMeeting[] = [];

/** Sends a finished capture to the main page, or keeps it until the page listens. */
export function submitMeeting(meeting: SubmittedMeeting): void {
  if (listener) listener.send(channels.submitMeeting, meeting);
  else {
    hostLog.info('[zozuri] no page takes the finished capture now — holding it');
    held.push(meeting);
  }
}

export function setMeetingReceiver(page: WebContents): void {
  if (!watched.has(page)) {
    watched.add(page);
    const leave = () => {
      if (listener === page) listener = null;
      zozuriState.capture?.showNote(false);
    };
    page.once('destroyed', leave);
    page.on('render-process-gone', leave);
    page.on('did-start-navigation', (_event, _url, isInPlace, isMainFrame) => {
      if (isMainFrame && !isInPlace) leave();
    });
  }
  listener = page;
  const meetings = held;
  held = [];
  for (const meeting of meetings) submitMeeting(meeting);
}

/** Called on sign-out, so that the next user doesn't get the meetings of the previous one. */
export function discardPendingMeetings(): void {
  listener = null;
  held = [];
}
