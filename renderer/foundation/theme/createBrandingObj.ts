/*
 * Translates a tenant's branding from its older keys into the CSS variables that `changeTheme`
 * takes. The values are passed on unchanged, and keys without a known variable are dropped. The
 * result keeps the order of the input, not that of the map. This matters to `changeTheme`, where
 * `primary_color` also sets the light background, shadow and border, so separate values for these
 * only last if they come later.
 */
import { log } from '../log/log';
import type { ThemeVariables } from './defaultTheme';

/**
 * `flatMap` removes one level of nesting, which leaves a flat list of pairs for
 * `Object.fromEntries`.
 */
const headings = [1, 2, 3, 4, 5, 6].flatMap((level) => [
  [`heading${level}_text_style_font_family`, `--heading${level}_font_family`],
  [`heading${level}_text_style_font_size`, `--heading${level}_font_size`],
  // The tenant's value can be "italic" or "bold", which belong to two CSS variables. `setVariable` adds "style" and
  // "weight" to this name.
  [`heading${level}_text_style_font_style`, `--heading${level}_font_`],
  [`heading${level}_text_style_text_transform`, `--heading${level}_text_transform`],
]);

/** Maps the keys of the older branding format to CSS variables. */
const brandingVariableMap: Readonly<Record<string, string>> = {
  ...Object.fromEntries(headings),
  primary_color: '--theme-color',
  theme_light_bg: '--theme-light-bg',
  theme_shadow: '--theme-shadow',
  theme_border: '--theme-border',
  primary: '--primary',
  primary_hover: '--primary-hover',
  primary_text_color: '--primary_text_color',
  secondary_color: '--secondary-color',
  primary_text_color_original: '--primary_text_color_original',
  secondary_color_original: '--secondary-color-original',
  portal_border_color: '--portal-border-color',
  action_btn_primary_color: '--action_btn_primary_color',
  action_btn_primary_text_color: '--action_btn_primary_text_color',
  action_btn_secondary_color: '--action_btn_secondary_color',
  action_btn_secondary_text_color: '--action_btn_secondary_text_color',
  default_green_btns: '--default-green-btns',
  default_green_btns_hover: '--default-green-btns-hover',
  item_action_hover_bg: '--item-action-hover-bg',
  progess_bar: '--progess-bar',
  portal_bg_color: '--portal_bg_color',
  left_nav_primary_color: '--sidebar-bg',
  sidebar_status_text: '--sidebar-status-text',
  left_nav_hover_color: '--sidebar-hover-border',
  left_nav_hover_text_color: '--sidebar-hover-text',
  left_nav_primary_text_color: '--sidebar-text',
  brand_logo_image: '--brand-logo-image',
  top_nav_primary_color: '--top_nav_primary_color',
};

/**
 * Returns an empty theme if the branding can't be read, for example because it is null at run
 * time.
 */
export function createBrandingObj(branding: Record<string, string>): ThemeVariables {
  try {
    // `hasOwn` keeps out keys such as "constructor", which a plain lookup would find on the
    // prototype.
    const known = Object.entries(branding).filter(([key]) => Object.hasOwn(brandingVariableMap, key));
    return Object.fromEntries(known.map(([key, value]) => [brandingVariableMap[key], value]));
  } catch (error) {
    log.error('[createBrandingObj branding] ', (error as Error).message);
    return {};
  }
}
