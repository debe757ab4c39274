import { openNoteInApp } from '../aiNotepad/links/openNoteInApp';
import { noteWindowIdFromLocation } from '../aiNotepad/noteWindow/noteWindowIdentity';
import { selectDomain } from '../auth/authSelectors';
import { openInCalendar } from '../calendar/openInCalendar';
import { LINKS_TAG, openChatTargetAsync } from '../conversation/links/openChatLinks';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';
import { AppNav } from '../foundation/session/AppNav';
import type { AppThunk } from '../foundation/store/store';
import { openRecordingInApp } from '../recorder/openRecordingInApp';
import { describeFailure } from '../server/chatAdapters/failures';
import {
  type DriveLinkTarget,
  parseChatLink,
  parseDriveLink,
  parseNotepadMeetingLink,
  recordingIdFromUrl,
} from './inAppLinks';
import { parseCalendarLink } from './inAppLinkTarget';

const openInDrive =
  ({ driveId, itemId, parentId }: DriveLinkTarget): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    if (!AppNav.Get().useDriveChat) return false;
    const { openDriveLinkAsync } = await import('../drive/browsing/openDriveLinkAsync');
    return dispatch(openDriveLinkAsync(driveId, itemId ?? parentId));
  };

/** Add new kinds of links here and in `openLink`. */
const openInApp =
  (url: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const domain = selectDomain(getState());
    const recordingId = recordingIdFromUrl(url, domain);
    if (recordingId !== null) return dispatch(openRecordingInApp(recordingId));
    const noteId = parseNotepadMeetingLink(url, domain);
    if (noteId !== null) return dispatch(openNoteInApp(noteId));
    const driveTarget = parseDriveLink(url, domain);
    if (driveTarget) return dispatch(openInDrive(driveTarget));
    const calendarIntent = parseCalendarLink(url, domain);
    if (calendarIntent) return dispatch(openInCalendar(calendarIntent));
    const target = parseChatLink(url, domain);
    return target ? dispatch(openChatTargetAsync(target)) : false;
  };

/**
 * Opens a link to the company's website in the app. Resolves to false if the app can't open it. Links in a note window
 * open in the main window.
 */
export const openAppLinkAsync =
  (url: string): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    if (noteWindowIdFromLocation() !== null) return platform.noteWindows.openInMainWindow(url);
    try {
      return await dispatch(openInApp(url));
    } catch (failure) {
      // In a browser tab, code that is loaded only when needed may be missing after an update of the website.
      log.warn(LINKS_TAG, `open failed: ${describeFailure(failure)}`);
      return false;
    }
  };
