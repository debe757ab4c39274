import { type CSSVariablesResolver, createTheme, defaultVariantColorsResolver } from '@mantine/core';
import { ChevronDown } from 'lucide-react';
import { createElement } from 'react';
import controls from '../controls/controls.module.css';
import { Icon } from '../controls/Icon';

const raised = { border: '1px solid var(--line)', background: 'var(--surface-raised)' };

/**
 * The minimum distance in pixels between menus and the edge of the window. It is larger at the top, because the title
 * bar would take the clicks on a menu.
 */
export const windowEdge = { top: 44, right: 8, bottom: 8, left: 8 };

/** Gives all fields that open a list the same icon. */
const opensList = { defaultProps: { rightSection: createElement(Icon, { icon: ChevronDown, size: 16 }) } };

export const toolkitTheme = createTheme({
  fontFamily: 'var(--font)',
  fontSizes: { xs: '12px', sm: '14px', md: '14px', lg: '16px', xl: '22px' },
  lineHeights: { xs: '16px', sm: '20px', md: '20px', lg: '22px', xl: '30px' },
  defaultRadius: 'var(--radius)',
  primaryColor: 'blue',
  // Mantine always uses white for text and check marks, which would be invisible on a tenant's light colour.
  variantColorResolver: (input) => ({
    ...defaultVariantColorsResolver(input),
    ...(input.variant === 'filled' && input.color === 'blue' && { color: 'var(--accent-ink)' }),
  }),
  cursorType: 'pointer',
  respectReducedMotion: true,
  components: {
    // Chromium reads the language of a date field before the field is in the page, so the field needs its own `lang`.
    // Mantine's own default for `leftSectionPointerEvents` has no effect here, so a click on the icon in a search field
    // wouldn't focus the field.
    TextInput: {
      defaultProps: () => ({ lang: document.documentElement.lang, leftSectionPointerEvents: 'none' }),
    },
    Button: {
      styles: {
        // A text that is too long for its button ends with an ellipsis.
        label: {
          display: 'block',
          minWidth: 0,
          height: 'auto',
          overflow: 'clip visible',
          textOverflow: 'ellipsis',
          fontWeight: 500,
        },
      },
    },
    // Badges keep the upper and lower case of their text, and are less prominent than buttons.
    Badge: {
      defaultProps: { variant: 'light' },
      styles: { root: { textTransform: 'none' }, label: { fontWeight: 600 } },
    },
    Alert: { styles: { message: { color: 'var(--text)' } } },
    // The text of a field determines its own direction, for example right to left for Arabic. `dir` can't do this,
    // because Mantine sets it on the element around the field.
    Input: { styles: { input: { unicodeBidi: 'plaintext' } } },
    NativeSelect: opensList,
    Select: { ...opensList, styles: { dropdown: { ...raised, boxShadow: 'var(--shadow-raised)' } } },
    Checkbox: { defaultProps: { iconColor: 'var(--accent-ink)' } },
    Switch: { defaultProps: { withThumbIndicator: false } },
    Radio: { defaultProps: { iconColor: 'var(--accent-ink)' } },
    InputWrapper: { styles: { label: { font: 'var(--text-strong)', marginBottom: 'var(--space-1)' } } },
    Notification: {
      styles: {
        root: { ...raised, marginBottom: 'var(--space-2)' },
      },
    },
    Modal: {
      styles: {
        content: { background: 'var(--surface-raised)' },
        header: { background: 'var(--surface-raised)' },
        // Leaves room for the close button beside a long title.
        title: { minWidth: 0, font: 'var(--text-title)' },
      },
      defaultProps: { centered: true, radius: 'var(--radius-large)' },
    },
    Menu: {
      classNames: { item: controls.menuItem },
      styles: { dropdown: { ...raised, overflow: 'hidden auto' } },
      defaultProps: {
        // A menu that fits on no side opens where there is most room, and scrolls.
        middlewares: {
          flip: { fallbackStrategy: 'bestFit', padding: windowEdge },
          shift: true,
          size: { padding: windowEdge },
        },
        shadow: 'var(--shadow-raised)',
        radius: 'var(--radius)',
        transitionProps: { duration: 90 },
        // The first entry of an opened menu gets the focus. Otherwise, Mantine would focus an invisible element.
        withInitialFocusPlaceholder: false,
      },
    },
    Tooltip: { defaultProps: { openDelay: 300, transitionProps: { duration: 0 }, withinPortal: true } },
  },
});

/**
 * Returns the variables for one of Mantine's colours. `ink` is for text and outlines, and must be readable on every
 * background.
 */
const tone = (colour: string, ink: string, surface: string, pointedAt = ink) => ({
  [`--mantine-color-${colour}-light`]: `var(${surface})`,
  [`--mantine-color-${colour}-light-hover`]: `color-mix(in srgb, var(${pointedAt}) 16%, transparent)`,
  [`--mantine-color-${colour}-light-color`]: `var(${ink})`,
  [`--mantine-color-${colour}-outline`]: `var(${ink})`,
  [`--mantine-color-${colour}-outline-hover`]: `var(${surface})`,
});

const colours = {
  ...tone('blue', '--accent-text', '--accent-surface', '--accent'),
  ...tone('red', '--danger', '--danger-surface'),
  ...tone('yellow', '--warning', '--warning-surface'),
  ...tone('green', '--success-text', '--success-surface'),
  ...tone('gray', '--text-muted', '--surface-hover'),
  '--mantine-color-body': 'var(--surface)',
  '--mantine-color-text': 'var(--text)',
  '--mantine-color-dimmed': 'var(--text-muted)',
  '--mantine-color-placeholder': 'var(--text-muted)',
  '--mantine-color-anchor': 'var(--link)',
  '--mantine-color-default': 'var(--surface)',
  '--mantine-color-default-hover': 'var(--surface-hover)',
  '--mantine-color-default-color': 'var(--text)',
  '--mantine-color-default-border': 'var(--line-control)',
  '--mantine-color-error': 'var(--danger)',
  '--mantine-color-disabled': 'var(--surface-hover)',
  '--mantine-color-disabled-color': 'var(--text-muted)',
  '--mantine-color-disabled-border': 'var(--line)',
  '--mantine-primary-color-filled': 'var(--accent-fill)',
  '--mantine-primary-color-filled-hover': 'color-mix(in srgb, var(--accent-fill) 88%, black)',
  '--mantine-primary-color-light': 'var(--mantine-color-blue-light)',
  '--mantine-primary-color-light-hover': 'var(--mantine-color-blue-light-hover)',
  '--mantine-primary-color-light-color': 'var(--mantine-color-blue-light-color)',
  '--mantine-primary-color-contrast': 'var(--accent-ink)',
  '--mantine-color-red-filled': 'var(--danger-fill)',
  '--mantine-color-red-filled-hover': 'color-mix(in srgb, var(--danger-fill) 88%, black)',
  '--mantine-color-blue-filled': 'var(--accent-fill)',
  '--mantine-color-blue-filled-hover': 'color-mix(in srgb, var(--accent-fill) 88%, black)',
};

export const toolkitVariables: CSSVariablesResolver = () => ({ variables: {}, light: colours, dark: colours });
