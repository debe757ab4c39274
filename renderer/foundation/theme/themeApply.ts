/*
 * Applies a server's theme to the page. Its tokens become CSS variables for `changeTheme`, and its
 * custom rules go into a single style element in the head. `popupTheme` has to run last, because
 * it reads the computed colours of the finished page.
 */
import { log } from '../log/log';
import { changeTheme } from './changeTheme';
import { popupTheme } from './popupTheme';
import { serverCustomCssId, serverThemeTokenMap } from './themeMaps';

export interface ServerTheme {
  tokens?: Record<string, unknown> | null;
  branding?: { logo_url?: string | null; favicon_url?: string | null } | null;
  custom_css?: string | null;
}

function applyTenantRules(rules: string | null | undefined): void {
  let element = document.getElementById(serverCustomCssId);
  if (!rules) {
    element?.remove();
    return;
  }
  if (!element) {
    element = document.createElement('style');
    element.id = serverCustomCssId;
    document.head.append(element);
  }
  element.textContent = rules;
}

export function themeApply(theme: ServerTheme | null | undefined): void {
  if (!theme) return;
  try {
    const variables = Object.entries(serverThemeTokenMap).flatMap(([token, names]) => {
      const value = theme.tokens?.[token];
      // Tokens that are missing, blank or not text are left out, so `changeTheme` doesn't get an
      // empty value for them.
      return typeof value === 'string' && value.trim() ? names.map((name) => [name, value] as const) : [];
    });
    const { logo_url, favicon_url } = theme.branding ?? {};
    changeTheme(Object.fromEntries(variables), { company_logo: logo_url, favicon_icon: favicon_url });
    applyTenantRules(theme.custom_css);
    popupTheme();
  } catch (error) {
    log.warn('[themeApply]', (error as Error).message);
  }
}
