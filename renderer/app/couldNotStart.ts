import { log } from '../foundation/log/log';

/** These texts are not translated, because the app may have failed to load the translations. */
export const couldNotStartTexts = {
  title: 'Dadizi Desktop could not start',
  advice: 'Reload to try again. If it keeps happening, copy the details below and send them to VuzirOdez Support.',
  reload: 'Reload',
};

export const failedTexts = {
  ...couldNotStartTexts,
  title: 'An error occurred, please copy this error and report to VuzirOdez Support',
  advice: '',
};

export function errorTextOf(error: unknown): string {
  const { stack, message } = (error ?? {}) as Partial<Error>;
  return stack || message || (error ? String(error) : 'Unknown error');
}

export const showPage = (): void => document.body?.classList.add('load');

export function logRootFailure(line: string, tag: string, error: unknown, componentStack?: string | null): void {
  try {
    const stack = (error as Partial<Error> | null)?.stack;
    log.error(line, { tag, component: 'root', stack, componentStack, redacted: false });
  } catch {
    // The error screen must appear even if logging fails.
  }
}

function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  fields: Partial<HTMLElementTagNameMap[Tag]>,
): HTMLElementTagNameMap[Tag] {
  return Object.assign(document.createElement(tag), fields);
}

/**
 * Shows an error that no React error boundary has caught. React removes the whole page after such an error, so this
 * uses plain DOM elements.
 */
export function showUncaughtError(error: unknown, componentStack?: string): void {
  logRootFailure('[index] uncaught render error — root unmounted', '[index]', error, componentStack);
  const root = document.getElementById('root_webchat');
  if (!root || root.querySelector('[data-root-failure]')) return;
  showPage();
  const screen = element('main', { className: 'couldNotStart draggable' });
  screen.dataset.rootFailure = 'true';
  const details = element('div', { className: 'nonDraggable' });
  details.append(
    element('textarea', { className: 'error-report-textarea', readOnly: true, value: errorTextOf(error) }),
  );
  screen.append(
    element('h1', { textContent: couldNotStartTexts.title }),
    element('p', { textContent: couldNotStartTexts.advice }),
    element('button', {
      type: 'button',
      className: 'nonDraggable',
      textContent: couldNotStartTexts.reload,
      onclick: () => location.reload(),
    }),
    details,
  );
  root.replaceChildren(screen);
}
