import { AppNav } from '../../foundation/session/AppNav';

/** Variables that a page of the company's site sets on its own window before it opens the chat. */
interface Opener {
  _the_morel?: string;
  current_user_id?: string | number;
  user_locale?: string;
  /** This tab's window. Set by the tab when the company's site asks for it. */
  webChatWindowRef?: Window;
}

/**
 * Returns the variables of the page that opened this tab, such as the user's ID. Null if that page has another origin.
 * If the chat has replaced the company's site in the same tab, the variables come from local storage.
 */
export function findOpener(): Opener | null {
  if (localStorage.getItem('open_webchat_in_same_tab')) {
    const current_user_id = localStorage.getItem('current-user-id') ?? undefined;
    return { _the_morel: AppNav.Get().SessionId ?? undefined, current_user_id };
  }
  try {
    // For a window from another origin, reading `origin` throws, so the result is null.
    return window.opener?.location.origin === location.origin ? window.opener : null;
  } catch {
    return null;
  }
}
