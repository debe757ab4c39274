import { isPlainObject } from '../isRecord';
/**
 * Default look and texts of the meeting assistant's own windows. Each value can be replaced, for example by the
 * company's colours.
 */
export const DEFAULT_BRANDING = {
  productName: 'Zozuri',
  colors: {
    primary: '#FFC502',
    accent: '#89C340',
    toastBackground: '#1a1a2e',
    toastText: '#ffffff',
    panelSurface: '#ffffff',
    panelSurfaceDark: '#1a1a2e',
    panelText: '#222222',
    panelTextDark: '#ffffff',
  },
  icons: {
    toastLogoSvg: null as string | null,
    panelHeaderLogo: null as string | null,
    panelHeaderLogoDark: null as string | null,
  },
  strings: {
    toastTitle: 'Capturing notes',
    toastBody: 'Audio call detected',
    toastCloseAria: 'Dismiss',
    panelDefaultTitle: 'New note',
    panelEnhanceButton: 'Enhance Notes',
    panelSaveButton: 'Save',
    panelStopButton: 'Stop',
    panelResumeButton: 'Resume',
    panelHelloWake: 'Try saying Hello Zozuri',
  },
  timing: { toastAutoCloseMs: 10_000, callEndIdleMs: 8000 },
};

export type Branding = typeof DEFAULT_BRANDING;

type PlainObject = Record<string, unknown>;

const copyOf = (value: unknown): unknown => (isPlainObject(value) ? deepMerge(value, {}) : value);

/** Returns a copy of `base` with the values of `override`, merged at every level. Arrays are replaced, not merged. */
function deepMerge(base: unknown, override: unknown): PlainObject {
  // The property names come from a page, so one could be "__proto__". In a `Map`, such a name can't change a prototype.
  const merged = new Map(isPlainObject(base) ? Object.entries(base).map(([name, value]) => [name, copyOf(value)]) : []);
  for (const [name, value] of isPlainObject(override) ? Object.entries(override) : []) {
    if (value === undefined) continue;
    const before = merged.get(name);
    merged.set(name, isPlainObject(before) && isPlainObject(value) ? deepMerge(before, value) : copyOf(value));
  }
  return Object.fromEntries(merged);
}

/** Returns the default branding with the given changes. The result is a new object, which the caller may change. */
export const applyBranding = (partial?: unknown): Branding => deepMerge(DEFAULT_BRANDING, partial) as Branding;
