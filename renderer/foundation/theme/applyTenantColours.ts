import { defaultTheme } from './defaultTheme';
import { blendColours, pickReadableInk, tintInk } from './readableInk';

/**
 * Sets the `--own-…` variables to the colours that a tenant has chosen in addition to its theme colour. Without such
 * colours, the app's default look applies.
 */
export function applyTenantColours(style: CSSStyleDeclaration): void {
  const computed = getComputedStyle(document.documentElement);
  const value = (name: string) => computed.getPropertyValue(name).trim();
  // A value that is the same as in the default theme counts as not chosen, so the app's own look applies.
  const chosen = (name: string) => (value(name) === defaultTheme[name] ? '' : value(name));
  const set = (name: string, value: string | null) => style.setProperty(`--own-${name}`, value);

  const background = chosen('--sidebar-bg');
  const ink = pickReadableInk(background, value('--sidebar-text'));
  const inkOn = (fill: string) => pickReadableInk(blendColours(background, fill), value('--sidebar-hover-text')) ?? ink;
  const selected = chosen('--sidebar-selected-bg') || `color-mix(in srgb, ${ink} 14%, transparent)`;
  const hover = chosen('--sidebar-hover-bg');
  set('sidebar-bg', ink && background);
  set('sidebar-text', ink);
  set('sidebar-selected-bg', ink && selected);
  set('sidebar-selected-text', ink && inkOn(selected));
  // If the tenant has set colours for the navigation rail, the hover colour of the sidebar isn't used for the rail.
  const isForRail = ink && hover && !style.getPropertyValue('--leftNavigationBg');
  set('sidebar-hover-bg', isForRail ? hover : '');
  set('sidebar-hover-text', isForRail ? inkOn(hover) : '');

  const besideTheme = (name: string) => (value(name) === value('--theme-color') ? '' : chosen(name));
  const fill = besideTheme('--action_btn_primary_color');
  const text = pickReadableInk(fill, value('--action_btn_primary_text_color'));
  set('fill', text && fill);
  set('fill-ink', text);
  for (const mode of ['light', 'dark'] as const) {
    set(`link-${mode}`, tintInk(besideTheme('--links-color'), mode, [value('--theme-light-bg')]));
    set(`link-hover-${mode}`, tintInk(besideTheme('--links_hover_color'), mode, [value('--theme-light-bg')]));
  }
}
