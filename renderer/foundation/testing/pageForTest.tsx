import { MantineProvider } from '@mantine/core';
import { act, type ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { onTestFinished, vi } from 'vitest';
import { store } from '../store/store';

/**
 * Creates a page that is removed at the end of the test. Returns a function that renders a view on this page, in place
 * of the previous view.
 */
export function pageForTest(): (view: ReactNode) => Promise<void> {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  vi.stubGlobal('matchMedia', () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
  vi.stubGlobal('requestIdleCallback', () => 0);
  vi.stubGlobal('cancelIdleCallback', () => {});
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  );
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  onTestFinished(() => act(async () => root.unmount()));
  return (view) =>
    act(async () =>
      root.render(
        <Provider store={store}>
          <MantineProvider env="test">{view}</MantineProvider>
        </Provider>,
      ),
    );
}
