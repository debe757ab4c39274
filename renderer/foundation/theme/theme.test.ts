// @vitest-environment jsdom
import { beforeEach, expect, it } from 'vitest';
import { changeTheme } from './changeTheme';
import { createBrandingObj } from './createBrandingObj';
import { defaultTheme } from './defaultTheme';
import { parseColor, pickReadableInk } from './readableInk';
import { themeApply } from './themeApply';
import { serverCustomCssId } from './themeMaps';

const variable = (name: string) => document.documentElement.style.getPropertyValue(name);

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

it('keeps a tenant’s own colours where they can be read', () => {
  const branding = {
    primary_color: '#CD1415',
    action_btn_primary_color: '#CD1415',
    action_btn_primary_text_color: '#FFFFFF',
    heading2_text_style_font_style: 'bold',
    left_nav_flyout_color: 'red',
  };
  changeTheme(createBrandingObj(branding), { company_logo: 'https://a.example/"x".png' });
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

it('dresses the rail in the tenant’s own sidebar colours, and not in the default ones', () => {
  const rail = () => ['bg', 'text', 'selected-text'].map((part) => variable(`--own-sidebar-${part}`));
  changeTheme(defaultTheme);
  expect(rail()).toEqual(['', '', '']);
  changeTheme(createBrandingObj({ left_nav_primary_color: '#ffeecc', left_nav_primary_text_color: '#ffffff' }));
  expect(rail()).toEqual(['#ffeecc', '#000000', '#000000']);
  changeTheme(defaultTheme);
  expect(rail()).toEqual(['', '', '']);
});

it('takes the tenant’s rules away with the theme that brought them', () => {
  themeApply({ tokens: { brand_primary: '#00aa00', text_muted: '  ' }, custom_css: '.x{}' });
  expect([variable('--links-color'), variable('--gray-text')]).toEqual(['#00aa00', '']);
  expect(document.getElementById(serverCustomCssId)?.textContent).toBe('.x{}');
  themeApply({ tokens: {} });
  expect(document.getElementById(serverCustomCssId)).toBeNull();
});

it.each([
  ['abc', null],
  ['#abc', [170, 187, 204]],
  ['rgb(100%, 0%, 50%)', [255, 0, 128]],
  ['rgb(1 2 3 / 50%)', [1, 2, 3]],
  ['#12', null],
])('reads the colour %s', (text, expected) => expect(parseColor(text)).toEqual(expected));

it('gives no ink for a background that it can’t read', () => {
  expect(pickReadableInk('var(--x)', '#fff')).toBeNull();
});
