/**
 * Resolves when the element sends the event. Rejects if the element fails or the time limit is over. Call it before the
 * action that causes the event.
 */
export function waitForMediaEvent(element: HTMLMediaElement, name: string, limitMs = 15_000): Promise<void> {
  return new Promise((resolve, reject) => {
    const end = (settle: () => void) => () => {
      clearTimeout(timer);
      element.removeEventListener(name, happened);
      element.removeEventListener('error', failed);
      settle();
    };
    const happened = end(resolve);
    const failed = end(() => reject(new Error(`Video failed to load while waiting for "${name}"`)));
    const timer = setTimeout(
      end(() => reject(new Error(`Timed out waiting for video "${name}"`))),
      limitMs,
    );
    element.addEventListener(name, happened);
    element.addEventListener('error', failed);
  });
}
