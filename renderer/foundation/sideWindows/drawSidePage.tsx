/*
 * Starts the page of a side window: input guard, stored look, language, then the React tree.
 * Rendering waits for the translations, whereas the look is applied synchronously before that
 * wait.
 */
import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { guardInput } from '../inputGuard/guardInput';
import { loadTranslations } from '../text/loadTranslations';
import { changePageLanguage } from '../text/translator';
import { applyStoredAppearance } from '../theme/applyStoredAppearance';
import { ToolkitProvider } from '../theme/ToolkitProvider';
import { applySavedTheme } from './sideWindowTheme';

export async function drawSidePage(rootId: string, page: ReactNode): Promise<void> {
  guardInput();
  // These two calls must come before the first frame, so that a dark window doesn't flash white.
  applyStoredAppearance();
  applySavedTheme();
  const language = localStorage.getItem('appLanguage');
  changePageLanguage(language);
  await loadTranslations(language);
  const root = document.getElementById(rootId);
  // If the document has no element with this ID, nothing is drawn and no error is thrown.
  if (root) createRoot(root).render(<ToolkitProvider>{page}</ToolkitProvider>);
}
