// @vitest-environment jsdom
import { readFileSync } from 'node:fs';
import { beforeEach, expect, it, vi } from 'vitest';
import { changeTheme } from './changeTheme';
import { createBrandingObj } from './createBrandingObj';
import { defaultTheme } from './defaultTheme';
import { parseColor, pickReadableInk } from './readableInk';
import { themeApply } from './themeApply';
import { serverCustomCssId } from './themeMaps';

/**
 * Themes are written to the inline style of the root element. A variable that isn't set there
 * gives an empty string.
 */
const variable = (name: string) => document.documentElement.style.getPropertyValue(name);

// The root element is shared by the tests in this file, so variables left over from one test would
// show up in the next.
beforeEach(() => {
  document.documentElement.removeAttribute('style');
});

it('keeps text readable on the default theme', () => {
  changeTheme(defaultTheme);
  expect(
    [
      '--action_btn_primary_text_color',
      '--theme-color-ink',
      '--theme-fill',
      '--theme-tint-ink-light',
      '--theme-tint-ink-dark',
      '--sidebar-hover-bg',
    ].map(variable),
  ).toEqual(['#000000', '#ffffff', '#147bc2', '#1166a2', '#82c4f2', 'rgba(53, 119, 180, 0.1)']);
});

it('keeps a tenant’s own colours if they are readable', () => {
  const branding = {
    primary_color: '#CD1415',
    action_btn_primary_color: '#CD1415',
    action_btn_primary_text_color: '#FFFFFF',
    heading2_text_style_font_style: 'bold',
    left_nav_flyout_color: 'red',
  };
  changeTheme(createBrandingObj(branding), { company_logo: 'https://a.example/"x".png' });
  // White stays because its contrast on #CD1415 is about 5.7. The tint inks are derived: #b61213
  // is #CD1415 mixed 11% towards black (205 becomes 182), and #e89393 is the same colour mixed 54%
  // towards white (205 becomes 232). The font style "bold" ends up as the weight, while the style
  // is normal.
  expect(
    [
      '--action_btn_primary_text_color',
      '--theme-light-bg',
      '--theme-tint-ink-light',
      '--theme-tint-ink-dark',
      '--heading2_font_weight',
      '--heading2_font_style',
    ].map(variable),
  ).toEqual(['#FFFFFF', 'rgba(205, 20, 21, 0.1)', '#b61213', '#e89393', 'bold', 'normal']);
  expect(variable('--brand-logo-image')).toContain('a.example');
});

it('the navigation rail has the tenant’s sidebar colours, or its own default colours if the tenant has chosen none', () => {
  const rail = () => ['bg', 'text', 'selected-text'].map((part) => variable(`--own-sidebar-${part}`));
  changeTheme(defaultTheme);
  expect(rail()).toEqual(['', '', '']);
  changeTheme(createBrandingObj({ left_nav_primary_color: '#ffeecc', left_nav_primary_text_color: '#ffffff' }));
  // White on #ffeecc has a contrast of only about 1.1, so black is expected for both texts.
  expect(rail()).toEqual(['#ffeecc', '#000000', '#000000']);
  // Going back to the default theme must also remove the variables that the tenant's theme has
  // set.
  changeTheme(defaultTheme);
  expect(rail()).toEqual(['', '', '']);
});

it('the navigation rail uses the hover colour of the tenant’s sidebar, unless the tenant has set colours for the rail', () => {
  const hover = () => ['bg', 'text'].map((part) => variable(`--own-sidebar-hover-${part}`));
  changeTheme(defaultTheme);
  themeApply({ tokens: { sidebar_bg: '#202020' } });
  expect(hover()).toEqual(['', '']);
  themeApply({ tokens: { sidebar_hover_bg: '#ffeecc', sidebar_hover_text: '#ffffff' } });
  expect(hover()).toEqual(['#ffeecc', '#000000']);
  themeApply({ tokens: { sidebar_rail_bg: '#102040' } });
  expect(hover()).toEqual(['', '']);
});

it('uses the tenant’s colours for buttons and links only if they differ from its theme colour', () => {
  const own = () => ['fill', 'fill-ink', 'link-light'].map((part) => variable(`--own-${part}`));
  changeTheme(defaultTheme);
  // `brand_primary` also sets the variables for buttons and links, so these equal the theme colour
  // and nothing of their own is expected.
  themeApply({ tokens: { brand_primary: '#2f6f5e' } });
  expect(own()).toEqual(['', '', '']);
  const colours = { action_btn_primary_color: '#ffd400', action_btn_primary_text_color: '#ffffff' };
  changeTheme(createBrandingObj(colours), { appearance: { links_color: '#0000cc' } });
  expect(own()).toEqual(['#ffd400', '#000000', '#0000cc']);
});

it('uses all heading settings of a tenant, except invalid fonts', () => {
  vi.stubGlobal('CSS', { supports: (_property: string, value: string) => !value.includes('url') });
  const made = (part: string) => {
    const parts = { font_style: 'bold', font_family: part, font_size: part, text_transform: part };
    const keys = [1, 2, 3, 4, 5, 6].map((level) => `heading${level}_text_style_`);
    const all = keys.flatMap((key) => Object.entries(parts).map(([name, value]) => [key + name, value]));
    changeTheme(createBrandingObj(Object.fromEntries(all)));
    return [...document.documentElement.style].filter((name) => name.startsWith('--heading'));
  };
  const look = readFileSync(`${import.meta.dirname}/look.css`, 'utf8');
  // Four settings give five variables for each level, because `font_style` determines both weight
  // and style: 6 × 5 = 30.
  expect(made('some')).toHaveLength(30);
  expect(made('some').filter((name) => !look.includes(`var(${name})`))).toEqual([]);
  expect(made('url(x)').filter((name) => /family|size/.test(name))).toEqual([]);
});

it('removes the tenant’s CSS rules when another theme is applied', () => {
  // One token sets several variables, so the links get the brand colour too. A value of only
  // spaces counts as not set, so `--gray-text` stays empty.
  themeApply({ tokens: { brand_primary: '#00aa00', text_muted: '  ' }, custom_css: '.x{}' });
  expect([variable('--links-color'), variable('--gray-text')]).toEqual(['#00aa00', '']);
  expect(document.getElementById(serverCustomCssId)?.textContent).toBe('.x{}');
  themeApply({ tokens: {} });
  expect(document.getElementById(serverCustomCssId)).toBeNull();
});

// Short hex digits are doubled, so `a` becomes `aa`, which is 170. 50% of 255 is 127.5 and is
// rounded to 128. The alpha value after the slash is a fourth part, which `parseColor` drops.
it.each([
  ['abc', null],
  ['#abc', [170, 187, 204]],
  ['rgb(100%, 0%, 50%)', [255, 0, 128]],
  ['rgb(1 2 3 / 50%)', [1, 2, 3]],
  ['#12', null],
])('reads the colour %s', (text, expected) => expect(parseColor(text)).toEqual(expected));

// `var(--x)` is neither hex nor `rgb()`, so the result is null before the preferred colour is even
// read.
it('returns no text colour if the background cannot be parsed', () => {
  expect(pickReadableInk('var(--x)', '#fff')).toBeNull();
});
