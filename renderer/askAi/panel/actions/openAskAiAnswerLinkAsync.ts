/*
 * Checks a link written in an answer, turns it into a full address and opens it in the app or in
 * the browser. The in-app route is tried first, and the browser is used when no parser knows the
 * address or the app did not open it.
 */
import { currentDomain } from '../../../foundation/addresses';
import { log } from '../../../foundation/log/log';
import type { AppThunk } from '../../../foundation/store/store';
import { parseChatLink, parseDriveLink, parseNotepadMeetingLink } from '../../../links/inAppLinks';
import { openAppLinkAsync } from '../../../links/openAppLinkAsync';
import { openSignedIn } from '../../../recorder/openSignedIn';
import { describeFailure } from '../../../server/chatAdapters/failures';
import { isAppPath, safeAnswerLink } from '../../records/safeAnswerLink';

const TAG = '[askAi/openLink]';

/**
 * Opens a link from an answer. Links to chats, Drive files and meetings open in the app, and all others in the browser.
 */
export const openAskAiAnswerLinkAsync =
  (written: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const link = safeAnswerLink(written);
    if (!link) return;
    const domain = currentDomain();
    // A path within the app is useless without a domain to complete it, so nothing is opened.
    if (isAppPath(link) && !domain) {
      log.warn(TAG, 'blocked', link);
      return;
    }
    const address = isAppPath(link) ? `https://${domain}${link}` : link;
    // One matching parser is enough. The parsers get the completed address, so paths and full
    // links are treated alike.
    const isInApp = [parseDriveLink, parseChatLink, parseNotepadMeetingLink].some((parse) => parse(address, domain));
    try {
      if (isInApp && (await dispatch(openAppLinkAsync(address)))) return;
    } catch (failure) {
      log.error(TAG, describeFailure(failure));
      // An error ends the attempt. Only a false result leads on to the browser.
      return;
    }
    await dispatch(openSignedIn(TAG, address));
  };
