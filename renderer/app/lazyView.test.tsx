// @vitest-environment jsdom
import { act, type ComponentType } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, it, vi } from 'vitest';
import { lazyView } from './lazyView';
import { RootErrorBoundary } from './RootErrorBoundary';

const Hello = ({ name }: { name: string }) => <p>Hello {name}</p>;

async function draw(View: ComponentType<{ name: string }>): Promise<{ first: string; later: string }> {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  const place = document.createElement('div');
  const root = createRoot(place);
  act(() =>
    root.render(
      <RootErrorBoundary>
        <View name="Robin" />
      </RootErrorBoundary>,
    ),
  );
  const first = place.textContent ?? '';
  await act(async () => {});
  return { first, later: place.textContent ?? '' };
}

it('draws a component once it has loaded, and at once when that was before', async () => {
  const View = lazyView(async () => Hello);
  expect(await draw(View)).toEqual({ first: '', later: 'Hello Robin' });
  expect(await draw(View)).toEqual({ first: 'Hello Robin', later: 'Hello Robin' });
});

it('leaves a file that can’t be loaded to the error boundary', async () => {
  const View = lazyView<{ name: string }>(() => Promise.reject(new Error('no such file')));
  expect((await draw(View)).later).toContain('could not start');
});
