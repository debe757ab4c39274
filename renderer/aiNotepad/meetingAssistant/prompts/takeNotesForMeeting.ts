/*
 * Turns a calendar meeting into a running capture. `takeNotesForMeeting` derives the context,
 * opens the call link if asked, marks the event as prompted and hands over to `startCaptureOf`.
 * Errors thrown while opening the link or starting the capture are logged, so a link that fails to
 * open doesn't prevent the notes.
 */
import type { MeetingContext } from '../../../../common/zozuri/zozuriRecords';
import { log } from '../../../foundation/log/log';
import type { AppThunk } from '../../../foundation/store/store';
import { openLinkExternally } from '../../../links/openLink';
import { upcomingMeetingPrompted } from '../../aiNotepadSlice';
import type { UpcomingMeeting } from '../../records/UpcomingMeeting';
import { startCapture } from '../session/startCapture';
import { rememberChosenMeeting, toMeetingContext } from './captureContext';
import { joinUrlOf } from './upcomingRules';

export const startCaptureOf =
  (context: MeetingContext, source: 'prompt' | 'Notepad'): AppThunk =>
  (dispatch) => {
    // Must come before the capture starts, so that the recording can be matched to this meeting.
    rememberChosenMeeting(context);
    try {
      dispatch(startCapture());
    } catch (failure) {
      log.error(`[aiNotepad/upcoming] start capture from ${source} failed`, failure);
    }
  };

export const joinCall =
  (address: string): AppThunk =>
  (_dispatch, getState) => {
    try {
      openLinkExternally(address, getState().auth.sessionId);
    } catch (failure) {
      log.error('[aiNotepad/upcoming] open call link failed', failure);
    }
  };

export const takeNotesForMeeting =
  (meeting: UpcomingMeeting, { openCallLink = false }: { openCallLink?: boolean } = {}): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const context = toMeetingContext(meeting);
    if (!context) return;
    const address = joinUrlOf(meeting);
    if (openCallLink && address) dispatch(joinCall(address));
    const { calendarEventId, title } = context;
    // Meetings are marked by event ID, so one without an ID is skipped here but still recorded.
    if (calendarEventId) dispatch(upcomingMeetingPrompted({ calendarEventId }));
    log.info(`[aiNotepad/upcoming] take notes from Notepad for ${title}`);
    dispatch(startCaptureOf(context, 'Notepad'));
  };
