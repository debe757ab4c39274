/**
 * Defines the format of a theme, with CSS variable names as keys and CSS text as values, and the
 * default values. When `changeTheme` applies them, `--theme-color` first sets a blue
 * `--theme-border`, which the later entry turns grey. `--sidebar-hover-border` comes after
 * `--sidebar-hover-bg` and sets it again, to the same colour, because #3577b4 is 53, 119, 180.
 * These two entries have to change together. `applyTenantColours` compares values as text, so
 * another spelling of a default colour counts as the tenant's choice.
 */
export type ThemeVariables = Record<string, string>;

/**
 * The theme of a tenant without its own colours. Keep the order, because some entries also set variables that later
 * entries replace.
 */
export const defaultTheme: ThemeVariables = {
  '--body_text_style_font_family': 'Segoeui-regular',
  '--body_text_style_font_size': '16px',
  '--body_text_style_font_style': 'normal',
  '--body_text_style_text_transform': 'none',
  '--theme-color': 'rgb(24, 146, 231)',
  '--theme-light-bg': 'rgba(24, 146, 231, 0.1)',
  '--theme-shadow': 'rgba(24, 146, 231, 0.35)',
  '--theme-border': 'rgba(133, 137, 141, 0.2)',
  '--primary_color': 'rgb(24, 146, 231)',
  '--primary-hover': 'rgb(38, 166, 255)',
  '--primary_text_color': '#474747',
  '--primary_text_color_original': '#474747',
  '--secondary-color': '#717171',
  '--secondary-color-original': '#717171',
  '--success': 'rgb(17, 182, 95)',
  '--success-hover': 'rgb(15, 214, 109)',
  '--links-color': 'rgb(24, 146, 231)',
  '--links_hover_color': 'rgba(24, 146, 231)',
  '--action_btn_primary_color': 'rgb(38, 166, 255)',
  '--action_btn_primary_text_color': '#ffffff',
  '--action_btn_secondary_color': '#ffffff',
  '--action_btn_secondary_text_color': '#474747',
  '--default-green-btns': 'var(--success)',
  '--default-green-btns-hover': 'var(--success-hover)',
  '--item-action-hover-bg': 'var(--theme-light-bg)',
  '--progess-bar': 'rgba(24, 146, 231, 0.5)',
  '--portal_bg_color': '#e6e9ed',
  '--portal-border-color': '#d7d7d7',
  '--sidebar-bg': 'rgb(48, 48, 48)',
  '--sidebar-text': '#8d98a7',
  '--sidebar-status-text': 'var(--sidebar-text)',
  '--sidebar-selected-bg': 'rgb(53, 119, 180)',
  '--sidebar-hover-bg': 'rgba(53, 119, 180, 0.1)',
  '--sidebar-hover-text': 'rgb(255, 255, 255)',
  '--top_nav_primary_color': '#333c49',
  '--sidebar-hover-border': '#3577b4',
};
