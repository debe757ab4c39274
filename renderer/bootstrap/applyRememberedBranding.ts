/*
 * Applies what local storage and the bootstrap state still hold about the company's theme, so it
 * needs no request. The two stored records are applied first and the remembered branding from the
 * state last. It reads the store but dispatches nothing.
 */
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { type Branding, type ContentDesign, changeTheme } from '../foundation/theme/changeTheme';
import { createBrandingObj } from '../foundation/theme/createBrandingObj';
import { defaultTheme } from '../foundation/theme/defaultTheme';
import { themeApply } from '../foundation/theme/themeApply';
import { themeFromAnswer } from '../server/brandingService';
import { selectRememberedBranding } from './bootstrapSelectors';

type StoredBranding = Branding & { appearance?: { branding_ui_hash?: Record<string, string> } | null };

/**
 * A missing or empty entry gives null silently, and text that is not JSON gives null with a
 * warning. The type is not checked at run time, so the caller reads nested values with `?.`.
 */
function storedRecord<Value>(key: string): Value | null {
  const text = localStorage.getItem(key);
  try {
    return text ? JSON.parse(text) : null;
  } catch {
    log.warn(`[App] the stored ${key} is not valid; using the defaults`);
    return null;
  }
}

/** Applies the company's colours and logo from the last run, until the server responds. */
export const applyRememberedBranding = (): AppThunk => (_dispatch, getState) => {
  const branding = storedRecord<StoredBranding>('brandingData');
  const design = storedRecord<ContentDesign>('brandingContentDesignHash');
  const colours = branding?.appearance?.branding_ui_hash;
  // The colours decide which theme is used. Without them, a stored design is still applied, but on
  // the default theme.
  if (colours) changeTheme(createBrandingObj(colours), branding, design);
  else if (branding || design) changeTheme(defaultTheme, defaultTheme, design);
  const remembered = selectRememberedBranding(getState());
  if (remembered) themeApply(themeFromAnswer(remembered));
};
