import { withRequestToken } from '../foundation/addresses';
import { urlScheme } from '../foundation/identity/appIdentity';
import { isTenantUrl, readAddress } from '../foundation/isTenantUrl';
import { openInBrowser } from '../foundation/utils/openInBrowser';
import { parseChatLink, parseDriveLink, parseNotepadMeetingLink, parseRecordingLink } from './inAppLinks';
import { parseCalendarLink } from './inAppLinkTarget';

export const CHAT_NOTIFICATION_SETTINGS_PATH = '/account_settings/notifications#chat-notifications';

export interface LinkContext {
  domain: string;
  sessionId: string | null;
  /** Shows the link's target in the window; false when it can't. */
  routeChatLink?: (url: string) => Promise<boolean>;
}

/** The person stays signed in on the tenant's own pages, and nowhere else. */
export function withSessionToken(url: string, domain: string, sessionId: string | null): string {
  return sessionId && isTenantUrl(url, domain) ? withRequestToken(url, true, sessionId) : url;
}

export function openLinkExternally(url: string, { domain, sessionId }: LinkContext): void {
  // A link written without its scheme is opened as it was read.
  const address = readAddress(url) && !/^[a-z][a-z0-9+.-]*:/i.test(url.trim()) ? `https://${url.trim()}` : url;
  const target = withSessionToken(address, domain, sessionId);
  void openInBrowser(target);
}

/** Opens a link in the window where it leads to something of the window, else in the browser. */
export async function openLink(url: string, context: LinkContext): Promise<void> {
  const { domain, routeChatLink } = context;
  const parsers = [parseChatLink, parseDriveLink, parseNotepadMeetingLink, parseRecordingLink, parseCalendarLink];
  const isInApp = parsers.some((parse) => parse(url, domain) !== null);
  if (isInApp && (await routeChatLink?.(url))) return;
  openLinkExternally(url, context);
}

const isRelativePath = (path: unknown): path is string => typeof path === 'string' && /^\/(?![/\\])/.test(path);

export function openTenantWebPage(path: string, domain: string, sessionId: string | null): boolean {
  const host = domain?.trim();
  if (!isRelativePath(path) || !host) return false;
  openLinkExternally(`${urlScheme}://${host}${path}`, { domain: host, sessionId });
  return true;
}
