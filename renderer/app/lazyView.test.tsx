// @vitest-environment jsdom
import { act, type ComponentType } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../foundation/testing/pageForTest';
import { lazyView } from './lazyView';

const Hello = ({ name }: { name: string }) => <p>Hello {name}</p>;

async function draw(View: ComponentType<{ name: string }>): Promise<{ first: string; later: string }> {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  const place = document.createElement('div');
  const root = createRoot(place);
  act(() => root.render(<View name="Robin" />));
  const first = place.textContent ?? '';
  // The empty asynchronous `act` lets the loading promise settle and React apply the resulting
  // state.
  await act(async () => {});
  return { first, later: place.textContent ?? '' };
}

it('renders a view when its code has loaded, and immediately if the code was loaded before', async () => {
  const View = lazyView(async () => Hello);
  expect(await draw(View)).toEqual({ first: '', later: 'Hello Robin' });
  // The second call creates a new root but uses the same `View`. The loaded component is kept in
  // the closure of `lazyView`, not in a mounted instance, so even the first render has it.
  expect(await draw(View)).toEqual({ first: 'Hello Robin', later: 'Hello Robin' });
});

/**
 * At 2, loading fails. At 1, loading succeeds but rendering fails. At 0, both succeed.
 */
let failures = 2;
const Shaky = () => {
  if (failures > 0) throw new Error('no such word');
  return <p>Here it is</p>;
};

it('shows a retry button in place of a component that can’t be loaded or rendered', async () => {
  const View = lazyView(async () => {
    if (failures > 1) throw new Error('no such file');
    return Shaky;
  });
  await pageForTest()(
    <main>
      Apps <View />
    </main>,
  );
  const text = () => document.querySelector('main')?.textContent;
  const failed = text();
  expect(failed).toMatch(/^Apps .+/);
  // The first click lowers the count to 1, so the same error display must come back, now because
  // of `Shaky`. The second lowers it to 0 and the text appears.
  for (const next of [failed, 'Apps Here it is']) {
    failures -= 1;
    await act(async () => document.querySelector('button')?.click());
    expect(text()).toBe(next);
  }
});
