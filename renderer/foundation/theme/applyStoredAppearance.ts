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

/** Before the first picture, so that a dark page never flashes white. */
export const applyStoredAppearance = (): void => applyAppearance(storedAppearance());

/** Calls back when the system changes its own appearance. */
export function followSystemScheme(onChange: () => void): () => void {
  const scheme = systemScheme();
  scheme.addEventListener('change', onChange);
  return () => scheme.removeEventListener('change', onChange);
}
