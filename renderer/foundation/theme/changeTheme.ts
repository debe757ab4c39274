/*
 * Applies a tenant's theme to the page as CSS variables in the inline style of the root element.
 * `changeTheme` runs the steps in a fixed order: branding, the given variables, readable text
 * colours, the tenant's own look, and then saving the theme for side windows. The later steps read
 * computed values, so they depend on what the earlier ones have set. Variables that a call doesn't
 * mention mostly keep their value from the previous call.
 */
import { KV } from '../KV';
import { log } from '../log/log';
import { saveSideWindowTheme } from '../sideWindows/sideWindowTheme';
import { applyTenantColours } from './applyTenantColours';
import type { ThemeVariables } from './defaultTheme';
import { fillFor, parseColor, pickReadableInk, tintInk } from './readableInk';

export interface Branding {
  company_logo?: string | null;
  favicon_icon?: string | null;
  appearance?: { links_color?: string; links_hover_color?: string } | null;
}

export interface ContentDesign {
  system_status_colors?: { error?: string } | null;
}

const rootStyle = () => document.documentElement.style;
/**
 * Reads the value in effect, which can also come from a style sheet, with `var()` references
 * resolved.
 */
const computed = (name: string) => getComputedStyle(document.documentElement).getPropertyValue(name).trim();
const set = (name: string, value: string) => rootStyle().setProperty(name, value);

/** For each theme colour, the variables that get the same colour with another opacity. */
const derived: Record<string, ReadonlyArray<readonly [variable: string, alpha: number]>> = {
  '--theme-color': [
    ['--theme-light-bg', 0.1],
    ['--theme-shadow', 0.35],
    ['--theme-border', 0.2],
  ],
  '--sidebar-hover-border': [['--sidebar-hover-bg', 0.1]],
};

/** False for an invalid font family or size, which would make the whole `font` of a heading invalid. */
function fitsFont(name: string, value: string): boolean {
  const part = /^--heading\d_font_(family|size)$/.exec(name)?.[1];
  // Tests the value inside a complete `font`, with a dummy family or size for the other half.
  // `max()` accepts "16px", but neither a keyword such as "large" nor a bare "16".
  return !part || CSS.supports('font', part === 'size' ? `max(1px, ${value}) a` : `1px ${value}`);
}

function setVariable(name: string, value: string): void {
  const colour = parseColor(value);
  // An entry for a derived variable must come after its source colour, or it is overwritten here.
  // If the colour can't be parsed, the derived variables stay as they are.
  for (const [variable, alpha] of derived[name] ?? []) {
    if (colour) set(variable, `rgba(${colour.join(', ')}, ${alpha})`);
  }
  // Decided by the value, not by the name. "bold" for `--heading1_font_` sets
  // `--heading1_font_style` to "normal" and `--heading1_font_weight` to "bold". Both are written,
  // so a change from italic to bold also removes the italic.
  if (value === 'italic' || value === 'bold' || value === 'normal') {
    set(`${name}style`, value === 'italic' ? 'italic' : 'normal');
    set(`${name}weight`, value === 'bold' ? 'bold' : 'normal');
  } else set(name, fitsFont(name, value) ? value : '');
}

function applyBranding(branding: Branding, contentDesign?: ContentDesign | null): void {
  if (branding.company_logo) {
    // The quotes and escapes of `JSON.stringify` keep a bracket or quote in the address from
    // ending the `url()`.
    set('--brand-logo-image', `url(${JSON.stringify(branding.company_logo)})`);
    KV.company_logo = branding.company_logo;
  }
  if (branding.favicon_icon) changeFavicon(branding.favicon_icon);
  const { links_color, links_hover_color } = branding.appearance ?? {};
  if (links_color) set('--links-color', links_color);
  if (links_hover_color) set('--links_hover_color', links_hover_color);
  const danger = contentDesign?.system_status_colors?.error;
  if (danger) set('--system-status-negative-color', danger);
}

/** Changes the colours of texts so that they are readable on the tenant's colours. */
function deriveInks(variables: ThemeVariables): void {
  const changes = (name: string) => Object.hasOwn(variables, name);
  if (changes('--action_btn_primary_color')) {
    const current = computed('--action_btn_primary_text_color');
    const ink = pickReadableInk(computed('--action_btn_primary_color'), current);
    if (ink && ink !== current) set('--action_btn_primary_text_color', ink);
  }
  const theme = computed('--theme-color');
  if (changes('--theme-color')) {
    const ink = pickReadableInk(theme, '#ffffff', 3);
    if (ink && ink !== computed('--theme-color-ink')) set('--theme-color-ink', ink);
    const fill = ink && fillFor(theme, ink);
    if (fill) set('--theme-fill', fill);
  }
  // `--theme-light-bg` is also derived from `--theme-color`, so a change of either one can alter
  // the background that the tints are made for.
  if (changes('--theme-color') || changes('--theme-light-bg')) {
    const lightBackground = computed('--theme-light-bg');
    for (const mode of ['light', 'dark'] as const) {
      const ink = tintInk(theme, mode, lightBackground ? [lightBackground] : []);
      if (ink) set(`--theme-tint-ink-${mode}`, ink);
    }
  }
}

export function changeTheme(
  variables: ThemeVariables,
  branding?: Branding | null,
  contentDesign?: ContentDesign | null,
): void {
  try {
    applyBranding(branding ?? {}, contentDesign);
    for (const [name, value] of Object.entries(variables)) {
      // Caught for each variable, so that one failure doesn't stop the others. An error in any
      // other step goes to the outer `catch` and skips all steps after it.
      try {
        setVariable(name, value);
      } catch (error) {
        log.error('[changeTheme branding for..in loop] ', (error as Error).message);
      }
    }
    deriveInks(variables);
    applyTenantColours(rootStyle());
    saveSideWindowTheme();
  } catch (error) {
    log.error('[changeTheme branding] ', (error as Error).message);
  }
}

function changeFavicon(address: string): void {
  try {
    // `~=` looks for "icon" as a whole word, so it finds "shortcut icon" but not
    // "apple-touch-icon".
    let link = document.querySelector<HTMLLinkElement>('link[rel~="icon"]');
    if (!link) {
      link = document.createElement('link');
      link.rel = 'icon';
      document.head.append(link);
    }
    link.href = address;
  } catch (error) {
    log.error('[changeFavicon branding] ', (error as Error).message);
  }
}
