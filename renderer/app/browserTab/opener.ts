import { AppNav } from '../../foundation/session/AppNav';

/** What a page of the company's site lays into its own window for the chat that it opens. */
interface Opener {
  _the_morel?: string;
  current_user_id?: string | number;
  user_locale?: string;
  /** Set from here when the site asks for it. */
  webChatWindowRef?: Window;
}

/** The page that has opened this tab, as far as it is one of the company's; null for any other. */
export function findOpener(): Opener | null {
  if (localStorage.getItem('open_webchat_in_same_tab')) {
    const current_user_id = localStorage.getItem('current-user-id') ?? undefined;
    return { _the_morel: AppNav.Get().SessionId ?? undefined, current_user_id };
  }
  try {
    // Of another origin nothing but its own is told.
    return window.opener?.location.origin === location.origin ? window.opener : null;
  } catch {
    return null;
  }
}
