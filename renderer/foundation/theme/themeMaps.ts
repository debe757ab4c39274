/**
 * Holds the names that connect a server's theme with the page, and the page with the host's
 * toasts. `themeApply` goes through the first map and gives a token's value to all variables in
 * its list, so `font_heading` sets six of them. Tokens without an entry are ignored. `popupTheme`
 * uses the last map to read variables back.
 */
export const serverThemeTokenMap: Readonly<Record<string, readonly string[]>> = {
  brand_primary: ['--theme-color', '--primary_color', '--action_btn_primary_color', '--links-color'],
  brand_success: ['--success'],
  brand_danger: ['--system-status-negative-color'],
  text_primary: ['--primary_text_color', '--primary_text_color_original'],
  text_muted: ['--gray-text', '--secondary-color', '--secondary-color-original'],
  card_bg: ['--white-bg', '--left-panel-bg'],
  modal_bg: ['--modal_content_bg', '--popup_bg'],
  border_color: ['--border-box-color', '--form-control-border'],
  shadow_color: ['--box-shadow-color'],
  sidebar_bg: ['--sidebar-bg'],
  sidebar_rail_bg: ['--leftNavigationBg'],
  sidebar_rail_text: ['--leftNavigationText'],
  sidebar_rail_active_bg: ['--leftNavigationActiveBg'],
  sidebar_rail_active_text: ['--leftNavigationActiveText'],
  sidebar_text: ['--sidebar-text'],
  sidebar_hover_bg: ['--sidebar-hover-bg'],
  sidebar_hover_text: ['--sidebar-hover-text'],
  sidebar_active_bg: ['--sidebar-selected-bg'],
  font_heading: [1, 2, 3, 4, 5, 6].map((level) => `--heading${level}_font_family`),
};

/**
 * `themeApply` finds its style element by this ID, so a new theme replaces the earlier rules or
 * removes them.
 */
export const serverCustomCssId = 'server-custom-css';

/** The CSS variables whose values are sent to the host for its toasts. */
export const popupThemeTokens = {
  accent: '--theme-color',
  accentTint: '--theme-light-bg',
  surface: '--popup_bg',
  text: '--primary_text_color',
  muted: '--secondary-color',
  border: '--border-box-color',
} as const;
