import { useCallback } from 'react';
import { useDispatch } from 'react-redux';
import { openNoteInPanel } from '../aiNotepad/opening/openNoteInPanel';
import { selectAppAccessible } from '../bootstrap/bootstrapSelectors';
import { openInCalendar } from '../calendar/openInCalendar';
import { openMentionsView } from '../chats/views/openChatViews';
import { openDriveLinkAsync } from '../drive/browsing/openDriveLinkAsync';
import { urlScheme } from '../foundation/identity/appIdentity';
import type { AppDispatch, AppThunk } from '../foundation/store/store';
import { navigationSliceActions as navigation } from '../navigation/navigationSlice';
import { viewerRequested } from '../recorder/recorderSlice';
import type { RailAppKey } from '../server/apiSchemas/desktop';
import { calendarIntentOf, type InAppLinkTarget, inAppLinkTarget } from './inAppLinkTarget';
import { openAppLinkAsync } from './openAppLinkAsync';
import { openLink } from './openLink';

type LinkMode = 'native' | 'browser';

const panels = new Map<RailAppKey, (show: boolean) => Parameters<AppDispatch>[0]>([
  ['chat', navigation.toggleChatNavigationPanel],
  ['drive', navigation.toggleDrivePanel],
  ['calendar', navigation.toggleCalendarPanel],
  ['ai_notepad', navigation.toggleNotepadPanel],
  ['recorder', navigation.toggleClipsPanel],
  ['people', navigation.togglePeoplePanel],
  ['ask_ai', navigation.openAskAiPanel],
]);

/** Shows the linked item, for example a recording, in its panel. The panel must already be open. */
const showInPanel =
  (target: InAppLinkTarget): AppThunk =>
  (dispatch) => {
    const calendarIntent = calendarIntentOf(target);
    if (calendarIntent) dispatch(openInCalendar(calendarIntent));
    if (target.kind === 'mentions') void dispatch(openMentionsView());
    if (target.kind === 'recording') dispatch(viewerRequested(target.recordingId));
    if (target.kind === 'meeting') void dispatch(openNoteInPanel(target.meetingId));
  };

/**
 * Shows the linked item. Resolves to false if it must be opened in the browser, which can only happen for links to
 * Drive.
 */
const showTarget =
  (target: InAppLinkTarget): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    if (target.kind === 'drive') return dispatch(openDriveLinkAsync(target.driveId, target.itemId));
    const show = panels.get(target.app);
    if (show) dispatch(show(true));
    dispatch(showInPanel(target));
    return true;
  };

/**
 * Opens a link from the server, which can be a path or a complete URL. It opens in the app if possible, otherwise in
 * the browser. Links that don't lead to a web page are ignored.
 */
export const followLink =
  (link: string, mode: LinkMode = 'native'): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { domain = '', sessionId } = getState().auth;
    const address = URL.parse(link, `${urlScheme}://${domain}`);
    if (!address || !/^https?:$/.test(address.protocol)) return;
    const context = { domain, sessionId };
    if (mode === 'native') {
      const target = inAppLinkTarget(address, { domain });
      const isOpen = target !== null && selectAppAccessible(target.app)(getState()) === true;
      if (isOpen && (await dispatch(showTarget(target)))) return;
      await openLink(address.href, { ...context, routeChatLink: (url) => dispatch(openAppLinkAsync(url)) });
      return;
    }
    await openLink(address.href, context);
  };

/** Returns `followLink` for use in a component. With the mode "browser", every link opens in the browser. */
export function useInAppLinkRouter(mode: LinkMode = 'native'): (link: string) => void {
  const dispatch = useDispatch<AppDispatch>();
  return useCallback((link) => void dispatch(followLink(link, mode)), [dispatch, mode]);
}
