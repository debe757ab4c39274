import { DARK_CLASS } from './popupTheme';

type AppearanceChoice = 'auto' | 'dark' | 'light';

const systemScheme = () => matchMedia('(prefers-color-scheme: dark)');

export function applyAppearance(choice: AppearanceChoice): void {
  document.body.classList.toggle(DARK_CLASS, choice === 'dark' || (choice === 'auto' && systemScheme().matches));
}

function storedAppearance(): AppearanceChoice {
  try {
    const stored = localStorage.getItem('appearance');
    return stored === 'dark' || stored === 'light' ? stored : 'auto';
  } catch {
    return 'auto';
  }
}

/** Call this before the first frame, so that a dark page doesn't flash white. */
export const applyStoredAppearance = (): void => applyAppearance(storedAppearance());

/** Calls `onChange` when the system switches between light and dark. Returns a function that removes this listener. */
export function followSystemScheme(onChange: () => void): () => void {
  const scheme = systemScheme();
  scheme.addEventListener('change', onChange);
  return () => scheme.removeEventListener('change', onChange);
}
