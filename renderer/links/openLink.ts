import { urlScheme } from '../foundation/identity/appIdentity';
import { readAddress } from '../foundation/isTenantUrl';
import { parseChatLink, parseDriveLink, parseNotepadMeetingLink, recordingIdFromUrl } from './inAppLinks';
import { parseCalendarLink } from './inAppLinkTarget';
import { openTenantLink } from './openTenantLink';

export const CHAT_NOTIFICATION_SETTINGS_PATH = '/account_settings/notifications#chat-notifications';

interface LinkContext {
  domain: string;
  sessionId: string | null;
  /** Opens the link in the app. Resolves to false if the app can't open it. */
  routeChatLink?: (url: string) => Promise<boolean>;
}

export function openLinkExternally(url: string, sessionId: string | null): void {
  void openTenantLink(readAddress(url)?.href ?? url, sessionId);
}

/** Opens a link to an item, such as a chat, file or event, in the app if possible. Other links open in the browser. */
export async function openLink(url: string, context: LinkContext): Promise<void> {
  const { domain, sessionId, routeChatLink } = context;
  const parsers = [parseChatLink, parseDriveLink, parseNotepadMeetingLink, recordingIdFromUrl, parseCalendarLink];
  const isInApp = parsers.some((parse) => parse(url, domain) !== null);
  if (isInApp && (await routeChatLink?.(url))) return;
  openLinkExternally(url, sessionId);
}

const isRelativePath = (path: unknown): path is string => typeof path === 'string' && /^\/(?![/\\])/.test(path);

export function openTenantWebPage(path: string, domain: string, sessionId: string | null): boolean {
  const host = domain?.trim();
  if (!isRelativePath(path) || !host) return false;
  openLinkExternally(`${urlScheme}://${host}${path}`, sessionId);
  return true;
}
