import type { WebContents } from 'electron';
import { zozuriChannels as channels } from '../../common/zozuri/zozuriChannels';
import type { SubmittedMeeting } from '../../common/zozuri/zozuriRecords';
import { hostLog } from '../hostLog';
import { zozuriState } from './zozuriState';

/** The page that files meetings; null while there is none, as while it loads anew. */
let listener: WebContents | null = null;
const watched = new WeakSet<WebContents>();
/** In the order in which they ended, by which the page knows them. */
let held: SubmittedMeeting[] = [];

/** Hands a finished capture to the main page, as soon as it listens. */
export function submitMeeting(meeting: SubmittedMeeting): void {
  if (listener) listener.send(channels.submitMeeting, meeting);
  else {
    hostLog.info('[zozuri] no page takes the finished capture now — holding it');
    held.push(meeting);
  }
}

export function pageTakesMeetings(page: WebContents): void {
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

/** The person has gone: nobody else gets their meetings. */
export function forgetMeetings(): void {
  listener = null;
  held = [];
}
